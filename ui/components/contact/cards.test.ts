import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { FriendApi } from '@/api/FriendApi'
import { SettingApi } from '@/api/SettingApi'
import { TiqApiError } from '@/api/TiqApiError'
import { UserApi } from '@/api/UserApi'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { ensureLocaleStore } from '@/locales/localeStore'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'
import type { AddFriendResult, Friend, Setting, User } from '@/types'
import { closeMountedApps, setModalRouter } from '@/view-logic/platform/mountModalApp'
import { addFriend } from './addFriend'
import { showUser } from './showUser'

vi.mock('@/constants/toasts')

const ann: User = { id: 'ann', name: 'Ann' }
const request = (userId: string, friendId: string): Friend => ({ id: userId + friendId, userId, friendId })

/** The records of the server. */
const world = {
  friends: [] as User[],
  incoming: [] as Friend[],
  sent: [] as Friend[],
  allows: {} as Partial<Setting>,
}
let gate = Promise.resolve()
/** Holds back all profiles until the returned function is called. */
function holdAnswers(): () => void {
  let open = (): void => {}
  gate = new Promise((resolve) => {
    open = resolve
  })
  return open
}
const refuse = (data = {}, msg = '', code = 400) => new TiqApiError(msg, code, data)

beforeEach(async () => {
  Object.assign(world, { friends: [], incoming: [], sent: [], allows: {} })
  ensureLocaleStore().setLocale('en-US')
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  vi.spyOn(UserApi, 'getUser').mockImplementation(async (id) => {
    await gate
    return { id, name: id.replace(/^./, (first) => first.toUpperCase()) }
  })
  vi.spyOn(SettingApi, 'get').mockImplementation(async () => {
    await gate
    return world.allows as Setting
  })
  vi.spyOn(FriendApi, 'friends').mockImplementation(async () => world.friends)
  vi.spyOn(FriendApi, 'waitCheckList').mockImplementation(async () => world.incoming)
  vi.spyOn(FriendApi, 'sentList').mockImplementation(async () => world.sent)
  vi.spyOn(FriendApi, 'isFriend').mockImplementation(async (id) => world.friends.some((friend) => friend.id === id))
  setModalRouter(
    createRouter({
      history: createMemoryHistory(),
      routes: [{ path: '/:friendId', name: 'friendRequestLogs', component: {} }],
    }),
  )
  useUserStore().setUser({ id: 'me', name: 'Me' })
})
afterEach(() => {
  closeMountedApps()
  useFriendStore().resetState()
  useGroupStore().resetState()
  useUserStore().resetState()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

const dialogs = () => [...document.querySelectorAll<HTMLElement>('.el-dialog')]
const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('.el-dialog__footer button')]
const names = () => buttons().map((button) => button.textContent?.trim())
const press = (name: string) =>
  buttons()
    .find((button) => button.textContent?.trim() === name)
    ?.click()
const heading = () => ['h2', 'h2 + p'].map((part) => document.querySelector(`.el-dialog ${part}`)?.textContent)
const isOpen = () =>
  dialogs().length === 1 && dialogs()[0]?.closest<HTMLElement>('.el-overlay')?.style.display !== 'none'
const toasts = () =>
  Object.entries({ messageSuccess, messageWarning, messageError }).flatMap(([kind, toast]) =>
    vi.mocked(toast).mock.calls.map(([text]) => `${kind.slice(7).toLowerCase()}: ${text}`),
  )
async function openCard(id = 'ann', options = {}) {
  showUser(id, true, options)
  await vi.waitFor(() => expect(isOpen()).toBe(true))
}

const OPEN_TO_ALL = { canAddFriend: '1', canSendMessage: '1' } as const
test.each<[string, Partial<typeof world>, { id?: string; disableAddFriend?: boolean }, string[]]>([
  ['oneself', { allows: OPEN_TO_ALL }, { id: 'me' }, ['Cancel']],
  ['a friend', { friends: [ann] }, {}, ['Cancel', 'Send message']],
  ['who asks me', { incoming: [request('ann', 'me')] }, {}, ['Approve', 'Reject', 'Cancel']],
  [
    'whom I asked',
    { sent: [request('me', 'ann')], allows: OPEN_TO_ALL },
    {},
    ['Waiting for approval', 'Cancel request', 'Cancel', 'Send message'],
  ],
  ['a stranger', { allows: OPEN_TO_ALL }, {}, ['Add Friend', 'Cancel', 'Send message']],
  ['a stranger who takes no messages', { allows: { canAddFriend: '1' } }, {}, ['Cancel', 'Add Friend']],
  ['a stranger of a closed group', { allows: OPEN_TO_ALL }, { disableAddFriend: true }, ['Cancel', 'Send message']],
  ['a stranger who allows nothing', {}, {}, ['Cancel']],
])('the card of %s offers what is possible', async (_who, state, { id, ...options }, expected) => {
  Object.assign(world, state)
  await openCard(id, options)
  expect(names()).toEqual(expected)
  expect(!!document.querySelector('button.detail-row')).toBe(world.friends.length > 0)
})

describe('a card', () => {
  test('loads in parallel; of several cards requested during a load only the last one opens', async () => {
    await useFriendStore().loadData()
    const open = holdAnswers()
    showUser('ann')
    showUser('ann')
    await Promise.resolve()
    for (const call of [
      UserApi.getUser,
      SettingApi.get,
      FriendApi.isFriend,
      FriendApi.waitCheckList,
      FriendApi.sentList,
    ])
      expect(call).toHaveBeenCalledOnce()
    showUser('bob')
    open()
    await vi.waitFor(() => expect(isOpen()).toBe(true))
    expect(heading()).toEqual(['Bob', undefined])
  })

  test.each<[string, Partial<User>, string | undefined, (string | undefined)[]]>([
    ['a friend without a remark', {}, undefined, ['Ann', undefined]],
    ['a friend with a remark', { remark: 'Boss' }, undefined, ['Boss', 'Nickname：Ann']],
    ['a member of the open group', { remark: 'Boss' }, 'team', ['Captain', 'Nickname：Ann']],
    ['a member of another group', { remark: 'Boss' }, 'club', ['Boss', undefined]],
  ])('calls %s by the right name', async (_who, more, groupId, expected) => {
    world.friends = [{ ...ann, ...more }]
    const groups = useGroupStore()
    groups.currentGroup = { id: 'team' }
    groups.currentGroupUsers = [{ ...ann, groupNickName: ' Captain ' }]
    await openCard('ann', { groupId })
    expect(heading()).toEqual(expected)
  })

  test('follows the friend store and keeps accepted changes if a reload fails', async () => {
    world.incoming = [request('ann', 'me')]
    await openCard()
    vi.mocked(FriendApi.friends).mockRejectedValue(new Error('no line'))
    vi.mocked(FriendApi.waitCheckList).mockRejectedValue(new Error('no line'))
    const agree = vi.spyOn(FriendApi, 'agree').mockRejectedValueOnce(refuse()).mockResolvedValue(null)
    press('Approve')
    press('Approve')
    await vi.waitFor(() => expect(toasts()).toEqual(['error: Failed to accept friend request']))
    expect(agree).toHaveBeenCalledOnce()
    press('Approve')
    await vi.waitFor(() => expect(names()).toEqual(['Cancel', 'Send message']))
    expect(toasts()).toContain('success: You are now friends')

    vi.mocked(FriendApi.friends).mockResolvedValue([])
    vi.mocked(FriendApi.waitCheckList).mockResolvedValue([])
    await useFriendStore().loadData(true)
    await vi.waitFor(() => expect(names()).toEqual(['Cancel']))
  })

  test('shows why a profile failed and retries; without the friend list it does not open', async () => {
    vi.mocked(UserApi.getUser).mockRejectedValueOnce(refuse({ errorCode: 'NOT_FOUND' }))
    await openCard()
    expect(document.body.textContent).toContain('The resource does not exist.')
    document.querySelector<HTMLElement>('.app-empty-state button')?.click()
    await vi.waitFor(() => expect(heading()).toEqual(['Ann', undefined]))

    closeMountedApps()
    useFriendStore().resetState()
    vi.mocked(FriendApi.friends).mockRejectedValue(refuse())
    showUser('ann')
    await vi.waitFor(() => expect(toasts()).toEqual(['error: Operation failed. Please try again later.']))
    expect(dialogs()).toEqual([])
  })
})

const PENDING = 'warning: Request sent. Waiting for approval (you are not friends until they accept).'
describe('a friend request', () => {
  const answer = (code: AddFriendResult['code'], msg = '') => ({ code, msg })

  test.each<[string, AddFriendResult | Error, { isFiled?: boolean }, string, 'closes' | 'stays']>([
    ['makes friends at once', answer(' SUCCESS ', 'Welcome'), {}, 'success: Welcome', 'closes'],
    ['makes friends without a word', answer('SUCCESS'), {}, 'success: You are now friends', 'closes'],
    ['waits', answer({ name: 'WAIT_CHECK' }, 'Sent'), { isFiled: true }, PENDING, 'stays'],
    ['waits, and the list is late', answer('WAIT_CHECK', 'Sent'), {}, 'warning: Sent', 'stays'],
    [
      'has been sent before',
      answer('ALREADY_REQUEST'),
      {},
      'warning: Operation conflict. Please refresh and try again.',
      'stays',
    ],
    ['is not wanted', answer('NOT_ALLOW_FRIEND', 'No requests, please'), {}, 'warning: No requests, please', 'closes'],
    [
      'is not wanted, without a word',
      answer('GROUP_PROHIBIT_FRIEND'),
      {},
      'warning: You do not have permission to perform this action.',
      'closes',
    ],
    ['has a result of tomorrow', answer('MAYBE', 'Perhaps'), {}, 'error: Unknown error', 'stays'],
    ['crosses another one', refuse({ errorCode: 'FRIEND_MUTATION_BUSY' }), { isFiled: true }, PENDING, 'stays'],
    [
      'crosses something else',
      refuse({}, '', 409),
      {},
      'error: Operation conflict. Please refresh and try again.',
      'stays',
    ],
    ['is refused without a word', refuse(), {}, 'error: Unknown error', 'stays'],
  ])('that %s says so, once', async (_what, result, { isFiled }, toast, after) => {
    world.allows = { canAddFriend: '1', addFriendValidate: '1' }
    addFriend('ann', { groupId: 'team' })
    await vi.waitFor(() => expect(buttons()[1]?.disabled).toBe(false))
    const field = document.querySelector('textarea')
    if (field) field.value = 'Hi'
    field?.dispatchEvent(new Event('input'))

    const add = vi.spyOn(FriendApi, 'add').mockImplementation(async () => {
      if (isFiled) world.sent = [request('me', 'ann')]
      if (result instanceof Error) throw result
      return result
    })
    vi.mocked(FriendApi.friends).mockRejectedValue(new Error('no line'))
    press('OK')
    press('OK')
    await vi.waitFor(() => expect(toasts()).toEqual([toast]), 3000)
    expect(add).toHaveBeenCalledExactlyOnceWith({ friendId: 'ann', userId: 'me', message: 'Hi', groupId: 'team' })
    if (after === 'closes') await vi.waitFor(() => expect(dialogs()).toEqual([]))
    else expect(names()).toEqual(isFiled ? ['Waiting for approval', 'Cancel request', 'Cancel'] : ['Cancel', 'OK'])
    expect(useFriendStore().isInFriendList('ann')).toBe(toast.startsWith('success'))
  })
})
