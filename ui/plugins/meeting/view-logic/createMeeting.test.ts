import { beforeEach, expect, test, vi } from 'vitest'
import { GroupApi } from '@/api/GroupApi'
import { TiqApiError } from '@/api/TiqApiError'
import { WsApi } from '@/api/WsApi'
import { messageWarning } from '@/constants/toasts'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { User } from '@/types'
import { MeetingApi } from '../api/MeetingApi'
import type { Meeting } from '../types'
import { useMeetingCreation } from './createMeeting'

vi.mock('@/constants/toasts')
const users = ['me', 'ann', 'bob'].map((id) => ({ id, name: id, avatar: '', remark: 'owes me money' }) as User)
const wanted = { name: 'Lunch', mode: 'discussion', startTime: 1, endTime: 2 } as const
let cards: { chatId: string; chatType: string; extend: Meeting }[] = []
const receivers = () => cards.map(({ chatType, chatId }) => `${chatType} ${chatId}`)

beforeEach(() => {
  cards = []
  vi.restoreAllMocks()
  useUserStore().setUser(users[0] as User)
  useChatStore().chats = [...users, { id: 'team' }, { id: 'gone' }].map(({ id }) => {
    return { id, name: id, avatar: '', type: 'friend' }
  })
  vi.spyOn(WsApi.prototype, 'send').mockImplementation((text) => cards.push(JSON.parse(text).message) > 0)
  vi.spyOn(MeetingApi, 'createMeeting').mockResolvedValue({ id: '7' } as Meeting)
  vi.spyOn(MeetingApi, 'inviteUsers').mockResolvedValue('')
})

const everybody = ['friend me', 'friend ann', 'friend bob']
test.each([
  { type: 'friend', bisId: 'ann', members: [], told: everybody },
  { type: 'group', bisId: 'team', members: ['me', 'ann', 'bob'], told: ['group team'] },
  { type: 'group', bisId: 'team', members: ['me', 'ann'], told: ['group team', 'friend bob'] },
  { type: 'group', bisId: 'gone', members: undefined, told: everybody },
] as const)('invitation cards of a $type meeting in $bisId go to $told', async ({ type, bisId, members, told }) => {
  const denial = new TiqApiError('Gone', 404, { errorCode: 'GROUP_NOT_FOUND' })
  vi.spyOn(GroupApi, 'users').mockImplementation(async () => {
    if (!members) throw denial
    return members.map((id) => ({ id }) as User)
  })
  await useMeetingCreation(type, bisId).create(wanted, users)
  expect(receivers()).toEqual(told)
  expect(vi.mocked(messageWarning).mock.calls.length).toBe(members ? 0 : 1)
  expect(cards[0]?.extend.userList?.[1]).toEqual({ id: 'ann', name: 'ann', avatar: '' })
})

test('retrying after failed invitation cards creates no second meeting', async () => {
  const members = vi.spyOn(GroupApi, 'users').mockRejectedValueOnce(new Error('late'))
  const { create } = useMeetingCreation('group', 'team')
  await expect(create(wanted, users.slice(0, 2))).rejects.toThrow('late')
  expect(cards).toEqual([])
  members.mockResolvedValue(users)
  await create(wanted, users)
  expect(MeetingApi.createMeeting).toHaveBeenCalledOnce()
  expect(MeetingApi.inviteUsers).toHaveBeenCalledExactlyOnceWith('7', ['bob'])
  expect(receivers()).toEqual(['group team'])
})
