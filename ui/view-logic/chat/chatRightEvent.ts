import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useImmunityStore } from '@/store/immunityStore'
import { useUserStore } from '@/store/userStore'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { setMuted, setPinned } from './chatSettings'

async function deleteChat(chatId: string): Promise<void> {
  const chatStore = useChatStore()
  // The next message would add the open chat again, and count as read.
  if (chatStore.openId === chatId) chatStore.closeActiveChat()
  if (!(await chatStore.delChat(chatId))) messageError(hookTranslate('chat.sessionMenu.deleteFailed'))
}

/** The context menu of a chat in the session list. */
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
    ...(user ? [entry(isMuted ? 'enableNotification' : 'disableNotification', () => setMuted(chatId, !isMuted))] : []),
  ])
}
