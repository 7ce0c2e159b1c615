/*
 * Runs the removal against a mocked FriendApi and the real friend store, then checks the returned
 * flag, the list and the toasts. Ann is loaded before each case, and a second load is held back
 * until the removal has ended, so a stale list arrives last.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FriendApi } from '@/api/FriendApi'
import { TiqApiError } from '@/api/TiqApiError'
import { messageError, messageInfo, messageSuccess } from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import { useFriendStore } from '@/store/friendStore'
import { deleteFriendWithRefresh } from './deleteFriend'

vi.mock('@/constants/toasts')
const ann = { id: 'ann', name: 'Ann' }

beforeEach(async () => {
  updateI18nLocale('en-US')
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(FriendApi, 'friends').mockResolvedValue([ann])
  await useFriendStore().loadData(true)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.clearAllMocks()
  useFriendStore().resetState()
})

/**
 * The status is 400 for both refusals, so only the message or the data can tell them apart.
 */
const refuse = (msg: string, data = {}) => new TiqApiError(msg, 400, data)
test.each<[string, Error | undefined, string, boolean]>([
  ['removed', undefined, 'Friend removed', true],
  [
    'removed before',
    refuse('Sorry, she is NOT your friend any more.'),
    'This user is no longer a friend. The list has been updated.',
    true,
  ],
  [
    'kept by the server',
    refuse('', { errorCode: 'FORBIDDEN' }),
    'You do not have permission to perform this action.',
    false,
  ],
  ['out of reach', new Error('not your friend is the network'), 'not your friend is the network', false],
  ['kept by a sign-out that was faster', new DOMException('', 'AbortError'), '', false],
])('a friend who is %s', async (_what, failure, text, isOver) => {
  const remove = vi.spyOn(FriendApi, 'remove')
  if (failure) remove.mockRejectedValue(failure)
  else remove.mockResolvedValue(null)
  // A list from before the removal is still pending, and the reload never responds.
  let answer = (_friends: (typeof ann)[]): void => {}
  // The first value goes to the load started below; later calls, such as the reload after a
  // removal, are rejected.
  vi.mocked(FriendApi.friends)
    .mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    .mockRejectedValue(new Error('no line'))
  const load = useFriendStore().loadData(true)
  // One call comes from beforeEach and the second from this load, so at two the load holds the
  // pending list.
  await vi.waitFor(() => expect(FriendApi.friends).toHaveBeenCalledTimes(2))

  expect(await deleteFriendWithRefresh('ann')).toBe(isOver)
  // This outdated list still has Ann in it. After a successful removal she must not reappear,
  // whereas after a failure she must stay.
  answer([ann])
  await load
  expect(useFriendStore().isInFriendList('ann')).toBe(!isOver)
  const said = [messageSuccess, messageInfo, messageError].flatMap((toast) => vi.mocked(toast).mock.calls)
  expect(said).toEqual(text ? [[text]] : [])
})
