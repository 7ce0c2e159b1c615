import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { GroupUserUpdate } from '@/types'

/** Takes leave of a group that I was removed from; false when the update is about something else. */
export function handleSelfRemovedFromGroup({ groupId, userId, type }: Partial<GroupUserUpdate>): boolean {
  if (type !== 'delete' || !groupId || !userId || userId !== useUserStore().user?.id) return false
  const chatStore = useChatStore()
  chatStore.delChat(groupId).catch((error: unknown) => console.error('Chat of the left group not deleted:', error))
  messageWarning(hookTranslate('group.info.messages.removedFromGroup'))
  if (chatStore.openId === groupId) chatStore.closeActiveChat()
  return true
}
