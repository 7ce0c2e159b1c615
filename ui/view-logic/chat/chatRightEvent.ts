import { ImmunityApi } from '@/api/ImmunityApi'
import { getErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useImmunityStore } from '@/store/immunityStore'
import { useUserStore } from '@/store/userStore'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'

function deleteChat(chatId: string): void {
  const chatStore = useChatStore()
  // Else the next message to it would open it again, and count as read.
  if (chatStore.openId === chatId) chatStore.closeActiveChat()
  void chatStore.delChat(chatId)
}

async function setPinned(chatId: string, isPinned: boolean): Promise<void> {
  const { topChat, cancelTop } = useChatStore()
  const isDone = await (isPinned ? topChat(chatId) : cancelTop(chatId))
  if (!isDone) messageError(hookTranslate('chat.toggle.togglePinFailed'))
}

async function setMuted(userId: string, chatId: string, isMuted: boolean): Promise<void> {
  try {
    await (isMuted ? ImmunityApi.save(userId, chatId) : ImmunityApi.delete(userId, chatId))
  } catch (error) {
    console.error('Notifications neither switched off nor on:', error)
    messageError(getErrorMessage(error) || hookTranslate('chat.toggle.toggleMuteFailed'))
  }
  await useImmunityStore().loadData()
}

/** The menu of a chat in the session list. */
export function chatRightEvent(chatId: string, event: MouseEvent): void {
  const isPinned = !!useChatStore().getChat(chatId)?.top
  const isMuted = useImmunityStore().immunityList.includes(chatId)
  const { user } = useUserStore()
  const entry = (name: string, onClick: () => unknown) => ({
    label: hookTranslate(`chat.sessionMenu.${name}`),
    onClick,
  })
  showContextMenu(event, [
    entry('delete', () => deleteChat(chatId)),
    entry(isPinned ? 'unpin' : 'pin', () => setPinned(chatId, !isPinned)),
    ...(user
      ? [entry(isMuted ? 'enableNotification' : 'disableNotification', () => setMuted(user.id, chatId, !isMuted))]
      : []),
  ])
}
