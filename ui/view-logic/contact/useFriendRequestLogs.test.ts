/*
 * Tests paging, reloading and failures with requests that the test settles by hand, in an order of
 * its choice. The helper records each request in asked, so an index there is the order of sending,
 * and the rows are compared as a string of their ids.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { messageError } from '@/constants/toasts'
import type { FriendRequestLog, Page } from '@/types'
import { useFriendRequestLogs } from './useFriendRequestLogs'

vi.mock('@/constants/toasts')
beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockReturnValue()
})

/**
 * Each letter becomes one row: "abc" gives three logs with the ids a, b and c.
 */
const logs = (ids: string): FriendRequestLog[] =>
  [...ids].map((id) => ({ id, userId: '', friendId: '', action: '', createTime: '' }))

/** A history with three rows a page. The test answers its requests. */
function history() {
  const asked: { page: number; answer: (ids: string, total: number) => Promise<void>; fail: () => Promise<void> }[] = []
  // Used before and after an answer, so that pending promise steps can run before the test goes
  // on.
  const settled = () => vi.waitFor(() => Promise.resolve())
  // The scope stands in for a component, and stopping it acts like unmounting.
  const scope = effectScope()
  const list = scope.run(() =>
    useFriendRequestLogs(
      (page) =>
        new Promise<Page<FriendRequestLog>>((resolve, reject) => {
          asked.push({
            page,
            answer: (ids, total) =>
              settled()
                .then(() => resolve({ records: logs(ids), total }))
                .then(settled),
            fail: () =>
              settled()
                .then(() => reject(new Error('no line')))
                .then(settled),
          })
        }),
      { pageSize: 3 },
    ),
  )
  if (!list) throw new Error('The scope is over.')
  const shown = () => list.logs.value.map(({ id }) => id).join('')
  return { ...list, asked, shown, leave: () => scope.stop() }
}

test('a failed page can be retried, and duplicate rows show once', async () => {
  const { reload, loadMore, hasMore, asked, shown } = history()
  void reload()
  await asked[0]?.answer('abc', 5)
  void loadMore()
  // This call comes while page 2 is loading and sends nothing, as the list of asked pages shows at
  // the end.
  void loadMore()
  await asked[1]?.fail()
  expect(messageError).toHaveBeenCalledOnce()
  expect([shown(), hasMore.value]).toEqual(['abc', true])
  void loadMore()
  await asked[2]?.answer('cde', 6)
  // Row c came twice, so only five rows show for a total of 6. There is still no more to load,
  // since two pages of three cover that total.
  expect([shown(), hasMore.value]).toEqual(['abcde', false])
  expect(asked.map(({ page }) => page)).toEqual([1, 2, 2])
})

test('a reload cancels "load more" and keeps the rows; calls during a reload cause one more', async () => {
  const { reload, loadMore, asked, shown, loading } = history()
  void reload()
  await asked[0]?.answer('abc', 9)
  void loadMore()
  void reload()
  void reload()
  // Request 0 was the first load, 1 is "load more" and 2 the reload. The last reload call waits
  // and becomes request 3 once this one is answered.
  await asked[2]?.answer('xab', 10)
  // This late answer belongs to the cancelled "load more", so its rows must not appear.
  await asked[1]?.answer('def', 9)
  expect([shown(), loading.value, asked.length]).toEqual(['xab', true, 4])
  await asked[3]?.answer('yxa', 11)
  expect([shown(), loading.value]).toEqual(['yxa', false])
})

test('a failure shows no toast after unmounting', async () => {
  const { reload, hasFailed, asked, leave } = history()
  void reload()
  await asked[0]?.fail()
  expect([hasFailed.value, vi.mocked(messageError).mock.calls.length]).toEqual([true, 1])
  void reload()
  leave()
  // The request fails after the scope has stopped, so the toast count stays at the one from
  // before.
  await asked[1]?.fail()
  expect(messageError).toHaveBeenCalledOnce()
})
