import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { CollectApi } from '@/api/CollectApi'
import { messageError } from '@/constants/toasts'
import type { Collect, Page } from '@/types'
import { useCollects } from './useCollects'

vi.mock('@/constants/toasts')

const asked: {
  of: string
  say: (texts: string[], total?: number) => Promise<unknown>
  fail: () => Promise<unknown>
}[] = []
const settled = () => vi.advanceTimersByTimeAsync(0)
const toCollect = (content: string): Collect => ({ id: content, content, messageType: 'text' })

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockReturnValue()
  asked.length = 0
  vi.spyOn(CollectApi, 'listPage').mockImplementation(({ type, scope, keyword, current } = {}) => {
    return new Promise<Page<Collect>>((resolve, reject) => {
      asked.push({
        of: [type ?? scope ?? 'all', keyword || '-', current].join(' '),
        say(texts, total = texts.length) {
          resolve({ records: texts.map(toCollect), total })
          return settled()
        },
        fail() {
          reject(new Error('no line'))
          return settled()
        },
      })
    })
  })
})

const scopes: { stop: () => void }[] = []
afterEach(() => {
  for (const scope of scopes.splice(0)) scope.stop()
  vi.useRealTimers()
})

function open() {
  const scope = effectScope()
  scopes.push(scope)
  const collects = scope.run(useCollects)
  if (!collects) throw new Error('The scope is over.')
  return { ...collects, shown: () => collects.filteredCollects.value.map(({ content }) => content) }
}
const questions = () => asked.map(({ of }) => of)

test('a search without a result on the server continues here by pinyin, also in pages loaded later', async () => {
  const { keyword, hasMore, loadMore, shown } = open()
  await asked[0]?.say(['a'])
  for (const typed of ['x', 'xi', ' xihu ']) keyword.value = typed
  await vi.advanceTimersByTimeAsync(300)
  await asked[1]?.say([])
  await asked[2]?.say(['西湖文化广场', '会议室'], 4)
  expect([shown(), hasMore.value]).toEqual([['西湖文化广场'], true])
  keyword.value = 'something else'
  void loadMore()
  await asked[3]?.say(['下雨', '西湖边'], 4)
  expect([shown(), hasMore.value]).toEqual([['西湖文化广场', '西湖边'], false])
  expect(questions()).toEqual(['all - 1', 'all xihu 1', 'all - 1', 'all - 2'])
})

test('shows the list that was chosen last, in whichever order the responses arrive', async () => {
  const { keyword, choose, loadMore, shown } = open()
  await asked[0]?.say(['a'], 2)
  void loadMore()
  choose('note')
  keyword.value = 'plan'
  choose('image')
  await asked[3]?.say(['plan.png'])
  await asked[1]?.say(['b'])
  await asked[2]?.say([])
  expect(shown()).toEqual(['plan.png'])
  expect(questions()).toEqual(['all - 1', 'all - 2', 'note - 1', 'image plan 1'])
})

test('a list or further page that failed shows the reason and can be retried', async () => {
  const { hasFailed, failureText, reload, loadMore, shown } = open()
  await asked[0]?.fail()
  expect([hasFailed.value, failureText.value]).toEqual([true, 'no line'])
  expect(messageError).not.toHaveBeenCalled()
  void reload()
  await asked[1]?.say(['a'], 2)
  void loadMore()
  await asked[2]?.fail()
  expect([hasFailed.value, shown(), vi.mocked(messageError).mock.lastCall]).toEqual([false, ['a'], ['no line']])
  void loadMore()
  await asked[3]?.say(['b'], 2)
  expect([shown(), questions().slice(2)]).toEqual([
    ['a', 'b'],
    ['all - 2', 'all - 2'],
  ])
})
