import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { ChatApi } from '@/api/ChatApi'
import { GroupApi } from '@/api/GroupApi'
import { GroupInviteApi } from '@/api/GroupInviteApi'
import { TiqApiError } from '@/api/TiqApiError'
import * as toasts from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import type { Chat, Group, User } from '@/types'
import { useChatStore } from './chatStore'
import { useGroupStore } from './groupStore'
import { ChatManagementService } from './services/ChatManagementService'
import { useUserStore } from './userStore'

const group = (id: string): Group => ({ id, name: `Group ${id}`, master: 'me' })
const members: User[] = [
  { id: 'me', name: 'Me', groupNickName: 'Old' },
  { id: '2', name: 'Ann' },
]
const denied = new TiqApiError('', 500, { errorCode: 'GROUP_NOT_FOUND' })
const noLine = new Error('Request timed out')

beforeEach(() => {
  setActivePinia(createPinia())
  updateI18nLocale('en-US')
  useUserStore().setUser({ id: 'me', name: 'Me' })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(toasts, 'messageWarning').mockImplementation(() => {})
  vi.spyOn(toasts, 'messageError').mockImplementation(() => {})
  vi.spyOn(GroupApi, 'get').mockImplementation(async (id) => group(id))
  vi.spyOn(GroupApi, 'users').mockResolvedValue(members)
  vi.spyOn(GroupApi, 'mutedUsers').mockResolvedValue(['2'])
  vi.spyOn(GroupApi, 'list').mockResolvedValue([group('1')])
  vi.spyOn(GroupInviteApi, 'waitCheckList').mockResolvedValue([{ groupId: '1', count: 3 }])
})
afterEach(() => vi.restoreAllMocks())

describe('the open group', () => {
  test('shows group, members and muted members', async () => {
    const groups = useGroupStore()
    await groups.loadGroupData('1')
    expect(groups.currentGroup).toMatchObject({ id: '1', myGroupNickName: 'Old' })
    expect([groups.currentGroupUsers.length, groups.currentGroupMutedUserIds, groups.isMaster]).toEqual([
      2,
      ['2'],
      true,
    ])
    expect(useUserStore().getMapUser('2')).toMatchObject({ name: 'Ann' })
  })

  test.each<[string, () => void, { denied: boolean; shown: boolean; warning?: string; error?: string }]>([
    [
      'denies the access',
      () => vi.mocked(GroupApi.users).mockRejectedValue(denied),
      { denied: true, shown: false, warning: 'The group chat does not exist.' },
    ],
    [
      'lists the members without me',
      () => vi.mocked(GroupApi.users).mockResolvedValue([]),
      { denied: true, shown: false, warning: 'You are no longer a member of this group' },
    ],
    [
      'cannot list the members',
      () => vi.mocked(GroupApi.users).mockRejectedValue(noLine),
      { denied: false, shown: true, error: 'Request timed out' },
    ],
    [
      'cannot list the muted members',
      () => vi.mocked(GroupApi.mutedUsers).mockRejectedValue(noLine),
      { denied: false, shown: true },
    ],
  ])('when the server %s', async (_what, breakServer, { denied, shown, warning, error }) => {
    const groups = useGroupStore()
    await groups.loadGroupData('1')
    breakServer()
    await groups.loadGroupData('1')
    expect([
      groups.currentGroupAccessDenied,
      groups.currentGroup.id === '1',
      groups.currentGroupUsers.length > 0,
    ]).toEqual([denied, shown, shown])
    expect(vi.mocked(toasts.messageWarning).mock.calls).toEqual(warning ? [[warning]] : [])
    expect(vi.mocked(toasts.messageError).mock.calls).toEqual(error ? [[error]] : [])
  })

  test('is the one opened last, in whichever order the responses arrive', async () => {
    let answerFirst = (_group: Group) => {}
    vi.mocked(GroupApi.get).mockImplementationOnce(() => new Promise((resolve) => (answerFirst = resolve)))
    const groups = useGroupStore()
    const first = groups.loadGroupData('1')
    vi.mocked(GroupApi.users).mockRejectedValueOnce(noLine)
    await groups.loadGroupData('2', { notify: false })
    answerFirst(group('1'))
    await first
    expect(groups.currentGroup).toEqual({})
    await groups.loadGroupData('2')
    expect(groups.currentGroup.id).toBe('2')
  })

  test("shows the user's new nickname until the member list has it too", async () => {
    const groups = useGroupStore()
    const shown = () => [groups.currentGroup.myGroupNickName, groups.getMember('1', 'me')?.groupNickName]
    const reload = async (groupNickName: string) => {
      vi.mocked(GroupApi.users).mockResolvedValue([{ id: 'me', name: 'Me', groupNickName }])
      await groups.loadGroupData('1')
    }
    await reload('Old')
    groups.patchMyGroupNickName('1', ' Bob ')
    expect(shown()).toEqual(['Bob', 'Bob'])
    await reload('Old')
    expect(shown()).toEqual(['Bob', 'Bob'])
    await reload('Bob')
    await reload('Elsewhere')
    expect(shown()).toEqual(['Elsewhere', 'Elsewhere'])
    groups.patchMyGroupNickName('1', '')
    await reload('Elsewhere')
    expect(shown()).toEqual([undefined, undefined])
  })
})

test('a burst of member changes causes two reloads', async () => {
  const groups = useGroupStore()
  await groups.loadGroupData('1')
  vi.mocked(GroupApi.get).mockClear()
  vi.mocked(GroupApi.mutedUsers).mockClear()
  const burst = Array.from({ length: 20 }, () =>
    groups.applyGroupUserWsUpdate({ groupId: '1', userId: '2', type: 'add' }),
  )
  await Promise.all(burst)
  expect(GroupApi.list).toHaveBeenCalledTimes(2)
  expect(GroupApi.get).toHaveBeenCalledTimes(2)
  expect(groups.waitCheckCount).toBe(3)

  vi.mocked(GroupApi.mutedUsers).mockClear()
  await groups.applyGroupUserWsUpdate({ groupId: '9', type: 'mute' })
  expect(GroupApi.mutedUsers).not.toHaveBeenCalled()
  await groups.applyGroupUserWsUpdate({ groupId: '1', type: 'mute' })
  expect(GroupApi.mutedUsers).toHaveBeenCalledOnce()
  expect(GroupApi.list).toHaveBeenCalledTimes(2)
})

test('a change of another group does not replace the details of the open one', async () => {
  const groups = useGroupStore()
  await groups.loadGroupData('1')
  await groups.loadGroupData('2')
  await groups.refreshGroupData('1')
  expect(groups.currentGroup.id).toBe('2')
})

test('a removed group is not restored by a pending response', async () => {
  const groups = useGroupStore()
  await groups.loadGroupData('1')
  const early = groups.loadData()
  vi.mocked(GroupApi.list).mockResolvedValue([])
  await Promise.all([groups.forgetGroup('1'), early])
  expect([groups.groupList, groups.currentGroup, groups.currentGroupAccessDenied]).toEqual([[], {}, true])
})

test('a renamed group renames its chat and keeps it unread, whichever list loads last', async () => {
  const groups = useGroupStore()
  const chats = useChatStore()
  const listed = (name: string): Chat => ({ id: '1', name, avatar: 'a.png', type: 'group', unreadCount: 2 })
  const shown = () => [chats.chats[0]?.name, chats.chats[0]?.avatar, chats.chats[0]?.unreadCount]
  chats.chats = [listed('Old')]
  await groups.loadData()
  expect(shown()).toEqual(['Group 1', 'a.png', 2])
  chats.chats = [listed('Old')]
  await nextTick()
  expect(shown()).toEqual(['Group 1', 'a.png', 2])

  // A loop over thousands of groups for every message would be slow.
  vi.spyOn(ChatApi, 'add').mockResolvedValue(undefined)
  const compare = vi.spyOn(ChatManagementService, 'updateChatInfo')
  await chats.pushMessage({ id: '5', chatId: '9', fromId: '9', chatType: 'group', messageType: 'text', content: 'Hi' })
  await nextTick()
  expect(chats.chats).toHaveLength(2)
  expect(compare).not.toHaveBeenCalled()
})

test('responses that arrive after a sign-out leave it empty', async () => {
  const groups = useGroupStore()
  const loads = [groups.loadData(), groups.loadGroupData('1')]
  groups.resetState()
  await Promise.all(loads)
  expect([groups.groupList, groups.currentGroup, groups.currentGroupAccessDenied, groups.waitCheckCount]).toEqual([
    [],
    {},
    false,
    0,
  ])
})
