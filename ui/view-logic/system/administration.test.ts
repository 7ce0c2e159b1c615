import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { FetchRequest } from '@/api/FetchRequest'
import { installI18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { useMessageQuery } from './useMessageQuery'
import { wordPattern } from './useSensitiveWordRules'

vi.mock('@/constants/toasts')

const get = vi.spyOn(FetchRequest, 'get')
const asked = () => get.mock.lastCall?.[0]
beforeEach(() => void get.mockReset())

function use<T>(composable: () => T): T {
  let result: T | undefined
  const app = createApp({
    setup() {
      result = composable()
      return () => null
    },
  })
  installI18n(app.use(store))
  app.mount(document.createElement('div'))
  return result as T
}

test.each([
  ['绝密 名单', true],
  ['offer（草案）：“A”', true],
  ["don't [copy]…", true],
  ['route 66', false],
  ['a_b', false],
  ['<b>', false],
  ['😀', false],
])('whether %j can be a sensitive word: %j', (word, isAllowed) => {
  expect(wordPattern.test(word)).toBe(isAllowed)
})

test('the message search sends the chosen filters, and a reset sends nothing', async () => {
  get.mockResolvedValue({ records: [{ id: '1' }], total: 50 })
  const { found, reset } = use(useMessageQuery)
  Object.assign(found.queryParams, { chatType: 'group', chat: { id: '42', name: 'Sprint' } })
  found.handleQuery()
  expect(asked()).toBe('/tiq/server/message/page?fromId=&chatId=42&chatType=group&pageNum=1&pageSize=20')
  Object.assign(found.queryParams, { dateRange: ['2026-03-01', '2026-03-02'], searchText: ' a&b ' })
  found.handleCurrentChange(2)
  expect(asked()).toMatch(/pageNum=2&pageSize=20&startDate=2026-03-01&endDate=2026-03-02&searchText=\+a%26b\+$/)
  await vi.waitFor(() => expect(found.total).toBe(50))
  reset()
  expect([found.total, found.list, found.queryParams.chat]).toEqual([0, [], null])
  expect(get).toHaveBeenCalledTimes(2)
})
