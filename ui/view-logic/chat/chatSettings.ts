import { ImmunityApi } from '@/api/ImmunityApi'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useImmunityStore } from '@/store/immunityStore'
import { useUserStore } from '@/store/userStore'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** Pins a chat to the top of the list, or unpins it. */
export async function setPinned(chatId: string, isPinned: boolean): Promise<void> {
  const { topChat, cancelTop } = useChatStore()
  const isDone = await (isPinned ? topChat(chatId) : cancelTop(chatId))
  if (!isDone) messageError(hookTranslate('chat.toggle.togglePinFailed'))
}

/** Turns a chat's notifications off or on, then reloads the muted chats. */
export async function setMuted(chatId: string, isMuted: boolean): Promise<void> {
  const userId = useUserStore().user?.id
  if (!userId) return
  try {
    await (isMuted ? ImmunityApi.save(userId, chatId) : ImmunityApi.delete(userId, chatId))
  } catch (error) {
    console.error('Notifications neither switched off nor on:', error)
    showApiErrorMessage(error, 'chat.toggle.toggleMuteFailed')
  }
  await useImmunityStore().loadData()
}
