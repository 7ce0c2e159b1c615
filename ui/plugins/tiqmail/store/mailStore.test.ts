import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { MailApi } from '../api/MailApi'
import type { MailBox } from '../types'
import { useMailStore } from './mailStore'

beforeEach(() => setActivePinia(createPinia()))

test('the unread count is that of the latest request, survives a failed one and is reset at sign-out', async () => {
  const store = useMailStore()
  const answers: ((count: number) => void)[] = []
  const ask = vi
    .spyOn(MailApi, 'getUnreadCount')
    .mockImplementation(() => new Promise((answer) => answers.push(answer)))
  const loads = [store.loadUnReadCount(), store.loadUnReadCount()]
  answers[1]?.(2)
  answers[0]?.(7)
  await Promise.all(loads)
  expect(store.unReadCount).toBe(2)

  vi.spyOn(console, 'error').mockReturnValueOnce()
  ask.mockRejectedValueOnce(new Error('down'))
  await store.loadUnReadCount()
  expect(store.unReadCount).toBe(2)

  const late = store.loadUnReadCount()
  store.resetState()
  answers[2]?.(9)
  await late
  expect(store.unReadCount).toBe(0)
})

test.each([
  [[], true, true],
  [['return'], false, true],
  [['reload'], true, true],
  [['return', 'reload'], true, true],
  [['reload', 'return'], true, false],
])('after %j a list that is shown reloads: %j, and the next one: %j', (marks, now, next) => {
  const store = useMailStore()
  for (const mark of marks) mark === 'reload' ? store.requestListReload() : store.markReturnFromDetail()
  expect([store.shouldReloadListOnActivate(), store.shouldReloadListOnActivate()]).toEqual([now, next])
})

test('Previous and Next tell mails with the same id in two boxes apart', () => {
  const store = useMailStore()
  const rows = [
    { id: '1', type: 'inbox' },
    { id: '2', type: 'outbox' },
    { id: '2', type: 'inbox' },
  ] satisfies { id: string; type: MailBox }[]
  store.setCurrentMailList(rows)
  const around = (id: string, type?: MailBox) => [
    store.getPreviousMailId({ id, type }),
    store.getNextMailId({ id, type }),
  ]
  expect(around('1', 'inbox')).toEqual([undefined, rows[1]])
  expect(around('2', 'outbox')).toEqual([rows[0], rows[2]])
  expect(around('2', 'inbox')).toEqual([rows[1], undefined])
  expect(around('2')).toEqual([rows[0], rows[2]])
  expect(around('3', 'inbox')).toEqual([undefined, undefined])
})
