import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { FriendApi } from '@/api/FriendApi'
import type { Friend, User } from '@/types'
import { useFriendStore } from './friendStore'

const friend = (id: string): User => ({ id, name: `Friend ${id}` })
const request = (userId: string): Friend => ({ id: `r${userId}`, userId, friendId: 'me' })

/** Lets the test answer friend list requests one by one, in any order. */
function friendAnswers() {
  const waiting: { resolve: (list: User[]) => void; reject: (error: Error) => void }[] = []
  vi.spyOn(FriendApi, 'friends').mockImplementation(
    () => new Promise((resolve, reject) => waiting.push({ resolve, reject })),
  )
  return waiting
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  setActivePinia(createPinia())
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('the friend list', () => {
  test('is loaded once, and again only by force after the running load', async () => {
    const asked = friendAnswers()
    const friends = useFriendStore()
    const loads = Promise.allSettled([friends.loadData(), friends.loadData(), friends.loadData(true)])
    await vi.advanceTimersByTimeAsync(0)
    expect(asked).toHaveLength(1)
    asked[0]?.reject(new Error('no line'))
    await vi.advanceTimersByTimeAsync(0)
    expect(asked).toHaveLength(2)
    asked[1]?.resolve([friend('1')])
    expect((await loads).map((load) => load.status)).toEqual(['rejected', 'rejected', 'fulfilled'])

    await friends.loadData()
    expect(asked).toHaveLength(2)
    expect([friends.isLoading, friends.isInFriendList('1'), friends.isInFriendList('2')]).toEqual([false, true, false])
  })

  test('shows the load that was started last', async () => {
    const asked = friendAnswers()
    const friends = useFriendStore()
    const first = friends.loadData()
    const forced = [friends.loadData(true), friends.loadData(true)]
    asked[0]?.resolve([])
    await first
    await vi.advanceTimersByTimeAsync(0)
    asked[2]?.resolve([friend('new')])
    await vi.advanceTimersByTimeAsync(0)
    asked[1]?.resolve([friend('old')])
    await Promise.all(forced)
    expect(friends.friendList).toEqual([friend('new')])
  })

  test('stays empty when its response arrives after a sign-out', async () => {
    const asked = friendAnswers()
    const friends = useFriendStore()
    const load = friends.loadData()
    friends.resetState()
    asked[0]?.resolve([friend('1')])
    await load
    expect([friends.friendList, friends.hasLoaded, friends.isLoading]).toEqual([[], false, false])
  })

  test('answers without a request whether a person is a friend', async () => {
    vi.spyOn(FriendApi, 'friends').mockResolvedValue([friend('1')])
    const ask = vi.spyOn(FriendApi, 'isFriend').mockResolvedValue(true)
    const friends = useFriendStore()
    expect(await friends.checkIsFriend('1')).toBe(true)
    expect(ask).not.toHaveBeenCalled()
    expect(await friends.checkIsFriend('2')).toBe(true)
    expect(ask).toHaveBeenCalledExactlyOnceWith('2')
  })

  test('does not bring back a friend who was removed while the server was asked about them', async () => {
    vi.spyOn(FriendApi, 'friends').mockResolvedValue([])
    let answer = (_isFriend: boolean): void => {}
    vi.spyOn(FriendApi, 'isFriend').mockReturnValue(
      new Promise((resolve) => {
        answer = resolve
      }),
    )
    const friends = useFriendStore()
    await friends.loadData()
    const check = friends.checkIsFriend('1')
    await vi.advanceTimersByTimeAsync(0)
    friends.removeFromFriendList('1')
    answer(true)
    await check
    expect(friends.friendList).toEqual([])
  })

  test('keeps its friends when a reload fails', async () => {
    vi.spyOn(FriendApi, 'friends').mockRejectedValue(new Error('down'))
    vi.spyOn(FriendApi, 'isFriend').mockResolvedValue(true)
    const friends = useFriendStore()
    await friends.checkIsFriend('1')
    expect(friends.isInFriendList('1')).toBe(true)
  })
})

test.each<[string, (Friend[] | Error)[], number, number]>([
  ['changes with the second reload', [[], [request('1')]], 2, 300],
  ['never changes', [[]], 3, 600],
  ['cannot be loaded at first', [new Error(), [request('1')]], 2, 300],
])('a request list that %s', async (_what, answers, requests, waited) => {
  const load = vi.spyOn(FriendApi, 'waitCheckList').mockImplementation(async () => {
    const answer = answers[Math.min(load.mock.calls.length, answers.length) - 1] ?? []
    if (answer instanceof Error) throw answer
    return answer
  })
  const friends = useFriendStore()
  const start = Date.now()
  const done = friends.loadWaitCheckListWithRetry().then(() => Date.now() - start)
  await vi.advanceTimersByTimeAsync(5000)
  expect(await done).toBe(waited)
  expect(load).toHaveBeenCalledTimes(requests)
})
