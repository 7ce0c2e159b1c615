import { ImmunityApi } from '@/api/ImmunityApi'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useImmunityStore } from '@/store/immunityStore'
import { useUserStore } from '@/store/userStore'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** Puts a chat to the top of the list, or back among the others. */
export async function setPinned(chatId: string, isPinned: boolean): Promise<void> {
  const { topChat, cancelTop } = useChatStore()
  const isDone = await (isPinned ? topChat(chatId) : cancelTop(chatId))
  if (!isDone) messageError(hookTranslate('chat.toggle.togglePinFailed'))
}

/** Lets a chat disturb or not; what counts is the list that the server then has. */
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
