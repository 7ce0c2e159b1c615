import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import type { Message, Page } from '@/types'
import { useHistorySearch } from './useHistorySearch'

const answers: { of: string; say: (...records: Partial<Message>[]) => Promise<void>; fail: () => Promise<void> }[] = []
const settled = (): Promise<void> => vi.waitFor(() => Promise.resolve())

beforeEach(() => {
  answers.length = 0
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(MessageApi, 'page').mockImplementation(({ chatId, current, messageType, searchText, dateRange }) => {
    const of = [chatId, current, messageType, searchText, ...(dateRange ?? [])].join()
    return new Promise<Page<Message>>((resolve, reject) => {
      answers.push({
        of,
        say: (...records) => {
          resolve({ records: records as Message[], total: 250 })
          return settled()
        },
        fail: () => {
          reject(new Error('no line'))
          return settled()
        },
      })
    })
  })
})

const start = (showHistory = true) => {
  const props = reactive({ chatId: 'bo', chatType: 'friend' as const, fromId: 'me', showHistory })
  const history = useHistorySearch(props)
  return { props, history, found: () => history.messages.value.map(({ id }) => id).join('') }
}
const asked = () => answers.map(({ of }) => of)

test('returns results as received messages of their chat, newest last', async () => {
  const { history } = start()
  await answers[0]?.say(
    { id: 'c', fromId: 'bo', chatId: 'me', messageType: 'text', localStatus: 'failed' },
    { id: 'b', fromId: 'me', chatId: 'bo', messageType: 'text' },
    { id: 'a', fromId: 'bo', chatId: 'me', messageType: 'back' },
  )
  expect(history.messages.value).toMatchObject([
    { id: 'a', chatId: 'bo', messageType: 'event', mine: false },
    { id: 'b', chatId: 'bo', mine: true },
    { id: 'c', chatId: 'bo', mine: false },
  ])
  expect(history.messages.value[2]).not.toHaveProperty('localStatus')
})

test('applies changed filters to the next request', () => {
  const { history } = start()
  history.messageType.value = 'image'
  history.keyword.value = '  '
  history.handleCurrentChange(2)
  history.dateRange.value = ['2026-03-01', '2026-03-02']
  history.search()
  history.reset()
  expect(asked()).toEqual(['bo,1,,', 'bo,2,image,  ', 'bo,1,image,  ,2026-03-01,2026-03-02', 'bo,1,,'])
  expect(history.isFiltered.value).toBe(false)
  history.keyword.value = ' '
  expect(history.isFiltered.value).toBe(false)
})

test('clears the results when the chat changes, and keeps the filters', async () => {
  const { props, history, found } = start()
  await answers[0]?.say({ id: 'a' })
  history.keyword.value = 'lunch'
  history.search()
  props.chatId = 'cleo'
  await nextTick()
  expect([found(), history.total.value]).toEqual(['', 0])
  await answers[1]?.say({ id: 'b' })
  expect(found()).toBe('')
  await answers[2]?.say({ id: 'c' })
  expect(found()).toBe('c')

  props.showHistory = false
  props.chatId = 'bo'
  await nextTick()
  expect(found()).toBe('')
  props.showHistory = true
  await nextTick()
  expect(asked()).toEqual(['bo,1,,', 'bo,1,,lunch', 'cleo,1,,lunch', 'bo,1,,lunch'])
})

test('clears the results when a page fails to load, and can load it again', async () => {
  const { history, found } = start()
  await answers[0]?.say({ id: 'a' })
  history.handleCurrentChange(3)
  await answers[1]?.fail()
  expect([found(), history.hasFailed.value]).toEqual(['', true])
  void history.reload()
  await answers[2]?.say({ id: 'b' })
  expect([found(), history.hasFailed.value]).toEqual(['b', false])
  expect(asked()).toEqual(['bo,1,,', 'bo,3,,', 'bo,3,,'])
})
