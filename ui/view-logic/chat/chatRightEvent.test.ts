import { beforeEach, expect, it, vi } from 'vitest'
import { ChatApi } from '@/api/ChatApi'
import { ImmunityApi } from '@/api/ImmunityApi'
import { messageError } from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useImmunityStore } from '@/store/immunityStore'
import { useUserStore } from '@/store/userStore'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { chatRightEvent } from './chatRightEvent'

vi.mock('@/constants/toasts')
vi.mock('@/view-logic/menu/showContextMenu')
updateI18nLocale('en-US')
vi.spyOn(console, 'error').mockReturnValue()

const chatStore = useChatStore()
const immunityStore = useImmunityStore()

beforeEach(() => {
  vi.clearAllMocks()
  useUserStore().setUser({ id: 'me', name: 'Me' })
  chatStore.chats = ['ann', 'bob'].map((id) => ({ id, name: id, avatar: '', type: 'friend', top: id === 'ann' }))
  immunityStore.immunityList = ['ann']
})

const entries = (chatId: string) => {
  chatRightEvent(chatId, new MouseEvent('contextmenu'))
  return vi.mocked(showContextMenu).mock.lastCall?.[1] ?? []
}
const labels = (chatId: string) => entries(chatId).map(({ label }) => label)
const choose = (chatId: string, place: number) => entries(chatId)[place]?.onClick()

it('offers the opposite of the current settings, and notifications only with a signed-in user', () => {
  expect(labels('ann')).toEqual(['Delete conversation', 'Unpin conversation', 'Enable notifications'])
  expect(labels('bob')).toEqual(['Delete conversation', 'Pin conversation', 'Disable notifications'])
  useUserStore().setUser(null)
  expect(labels('bob')).toHaveLength(2)
})

it('shows an error if a change was refused', async () => {
  vi.spyOn(ChatApi, 'top').mockRejectedValue(new Error('refused'))
  await choose('bob', 1)
  expect(chatStore.getChat('bob')?.top).toBe(false)
  vi.spyOn(ChatApi, 'delete').mockRejectedValue(new Error('refused'))
  await choose('bob', 0)
  expect(chatStore.getChat('bob')).not.toBeNull()
  vi.spyOn(ImmunityApi, 'save').mockRejectedValue(new Error())
  const reload = vi.spyOn(ImmunityApi, 'list').mockResolvedValue([])
  await choose('bob', 2)
  expect(vi.mocked(messageError).mock.calls).toEqual([
    ['Failed to update pin status'],
    ['Failed to delete conversation'],
    ['Failed to update mute settings'],
  ])
  expect(reload).toHaveBeenCalledOnce()
})

it('closes a deleted chat, so that its next message counts as unread', async () => {
  vi.spyOn(ChatApi, 'delete').mockResolvedValue(undefined)
  chatStore.openId = 'bob'
  await choose('bob', 0)
  expect(chatStore.chats.map(({ id }) => id)).toEqual(['ann'])
  chatStore.chats = [...chatStore.chats, { id: 'bob', name: 'Bob', avatar: '', type: 'friend' }]
  expect(chatStore.chat).toBeNull()
})
