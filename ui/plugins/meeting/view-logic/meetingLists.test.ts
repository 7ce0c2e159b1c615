import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { FetchRequest } from '@/api/FetchRequest'
import { UserApi } from '@/api/UserApi'
import { messageError } from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import { useUserStore } from '@/store/userStore'
import type { User } from '@/types'
import { now } from '@/utils/now'
import type { Meeting } from '../types'
import { MeetingCloseListener } from './meetingListeners'
import { useMeetingDetail } from './useMeetingDetail'
import { useMeetingList } from './useMeetingList'

vi.mock('@/constants/toasts')
vi.mock('@/utils/now', async () => ({ now: (await import('vue')).shallowRef(new Date()) }))

/** Pending requests by path. */
let asked: Map<string, { answer: (value: unknown) => void; fail: (error: Error) => void; signal?: AbortSignal }>
let scope: EffectScope

const meeting = (id: string, more: Partial<Meeting> = {}) =>
  ({ id, name: `Meeting ${id}`, masterId: 'ann', mode: 'discussion', status: '0', userList: [], ...more }) as Meeting
async function answer(call: string, value: unknown): Promise<void> {
  const question = asked.get(call)
  if (!question) throw new Error(`Not asked: ${call}, but ${[...asked.keys()].join(' ')}`)
  if (value instanceof Error) question.fail(value)
  else question.answer(value)
  await flushPromises()
}
const search = (query: string): string => `/search?endStatus=0${query}&pageNum=1&pageSize=20`
const TODAY = search('&timeRange=today')

beforeEach(() => {
  vi.restoreAllMocks()
  vi.clearAllMocks()
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  updateI18nLocale('en-US')
  setActivePinia(createPinia())
  useUserStore().setUser({ id: 'me', name: 'Me' })
  vi.spyOn(UserApi, 'getUser').mockImplementation(async (id) => {
    if (id === 'gone') throw new Error('Nobody knows')
    return { id, name: `User ${id}` } as User
  })
  asked = new Map()
  vi.spyOn(FetchRequest, 'get').mockImplementation(
    (path, _token, _timeout, signal) =>
      new Promise((answer, fail) => {
        asked.set(path.replace('/tiq/plugin/meeting', ''), { answer: answer as () => void, fail, signal })
      }),
  )
  scope?.stop()
  scope = effectScope()
})

const open = <T>(use: () => T): T => scope.run(use) as T

test('the list shows the latest response, filters by title and host, and loads missing participants', async () => {
  const list = open(() => useMeetingList('unfinished'))
  list.selectFilter('all')
  await answer(search(''), {
    records: [meeting('1', { userList: undefined }), meeting('2', { masterId: 'gone', name: 'Retro' })],
    total: 40,
  })
  await answer(TODAY, { records: [], total: 0 })
  expect(list.filteredItems.map(({ title, host }) => [title, host])).toEqual([
    ['Meeting 1', 'User ann'],
    ['Retro', 'gone'],
  ])
  expect([list.pages.isLoading, list.pages.total]).toEqual([false, 40])

  await answer('/1', meeting('1', { userList: [{ id: 'bo', name: 'Bo', remark: 'Slow' } as User] }))
  expect(list.filteredItems[0]?.participants).toEqual([{ id: 'bo', name: 'Bo', avatar: undefined }])
  for (const [keyword, found] of [
    [' USER a', ['1']],
    ['ret', ['2']],
    ['gone', ['2']],
    ['x', []],
    [' ', ['1', '2']],
  ] as const) {
    list.keyword = keyword
    expect(list.filteredItems.map(({ id }) => id)).toEqual(found)
  }
})

test('the list is loaded again when a meeting ends and at midnight', async () => {
  const list = open(() => useMeetingList('unfinished'))
  await answer(TODAY, { records: [meeting('1'), meeting('2')] })
  void MeetingCloseListener.listener({ code: MeetingCloseListener.code, message: { chatId: '1' } })
  await answer(TODAY, { records: [meeting('2')] })
  expect(list.filteredItems.map(({ id }) => id)).toEqual(['2'])
  const clock = now as { value: Date }
  clock.value = new Date(now.value.getTime() + 86_400_000)
  await flushPromises()
  await answer(TODAY, { records: [] })
  expect(list.filteredItems).toEqual([])
})

test('a failed list shows the reason, and an unmounted one sends no more requests', async () => {
  const list = open(() => useMeetingList('unfinished'))
  await answer(TODAY, new Error('The line is cut'))
  expect([list.pages.hasFailed, list.pages.failure, list.pages.isLoading]).toEqual([true, 'The line is cut', false])
  void list.refresh()
  await answer(TODAY, { records: [meeting('1', { userList: undefined })] })
  expect([list.pages.hasFailed, list.pages.total]).toEqual([false, 1])
  const faces = asked.get('/1')

  scope.stop()
  expect(faces?.signal?.aborted).toBe(true)
  asked.clear()
  await list.refresh()
  expect(asked.size).toBe(0)
})

test('the last opened details win, closed ones stay closed, and only the host loads recordings', async () => {
  const { openDetail, detail, detailVisible, detailLoading } = open(useMeetingDetail)
  void openDetail({ id: '1' })
  void openDetail({ id: '2' })
  await answer('/1', meeting('1'))
  expect([detail.value, detailLoading.value]).toEqual([undefined, true])
  await answer('/2', meeting('2', { masterId: 'me' }))
  await answer('/2/record', [{ id: 'film', userId: 'ann' }])
  expect(detail.value).toMatchObject({ name: 'Meeting 2', records: [{ recordId: 'film' }] })

  void openDetail({ id: '3' })
  detailVisible.value = false
  await answer('/3', new Error('late'))
  expect(messageError).not.toHaveBeenCalled()

  void openDetail({ id: '4' })
  await answer('/4', meeting('4'))
  expect([detail.value?.name, detail.value?.records, asked.has('/4/record')]).toEqual(['Meeting 4', [], false])

  void openDetail({ id: '5' })
  await answer('/5', new Error('down'))
  expect(detailVisible.value).toBe(false)
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to load meeting details, please try again later')
})

test('details open even if the recordings fail to load', async () => {
  const { openDetail, detail, detailLoading } = open(useMeetingDetail)
  void openDetail({ id: '1' })
  await answer('/1', meeting('1', { masterId: 'me' }))
  await answer('/1/record', new Error('The recorder is off'))
  expect([detail.value?.name, detail.value?.records, detailLoading.value]).toEqual(['Meeting 1', [], false])
})
