import { computed, ref } from 'vue'
import { messageError } from '@/constants/toasts'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { displayInFriendContext } from '@/store/services/displayName'
import { useUserStore } from '@/store/userStore'
import { createLatestGuard } from '@/utils/async'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useOpenGroup } from './useOpenGroup'

/** Loads the open chat: its group or friend, and the latest messages. */
export function useChatInit() {
  const chatStore = useChatStore()
  const userStore = useUserStore()
  const { changeGroup, loadGroup, ...group } = useOpenGroup()
  const loading = ref(false)
  /** True if the latest messages could not be loaded. */
  const hasFailed = computed(() => !!chatStore.openId && chatStore.hasFailedToLoad(chatStore.openId))

  /** Messages that arrive after the user has opened another chat are stored, but don't change this view. */
  const guard = createLatestGuard()

  async function loadMessages(chatId: string, chatType: ChatType, isCurrent: () => boolean): Promise<void> {
    try {
      await chatStore.loadLatestMessages(chatId, chatType)
    } catch (error) {
      console.error('Messages not loaded:', error)
      if (isCurrent()) messageError(hookTranslate('chat.error.loadMessagesFailed'))
    } finally {
      if (isCurrent()) loading.value = false
    }
  }

  async function loadFriend(chatId: string): Promise<void> {
    // Usually shares the request that `openChat` has just started.
    const peer = await userStore.fetchUser(chatId)
    void chatStore.updateChat(chatId, displayInFriendContext(peer), peer.avatar ?? '', false, false)
  }

  async function loadUserOrGroup(chatId: string, chatType: ChatType): Promise<void> {
    guard.cancel()
    const isCurrent = guard.start()
    const isGroup = chatType === ChatType.GROUP
    changeGroup(isGroup ? chatId : undefined)
    loading.value = true
    try {
      if (!isGroup) {
        const messages = loadMessages(chatId, chatType, isCurrent)
        await loadFriend(chatId).finally(() => messages)
        return
      }
      const error = await loadGroup(chatId)
      if (!isCurrent()) return
      // Load the messages even if the group's details could not be loaded.
      if (group.isValidatedUser.value) await loadMessages(chatId, chatType, isCurrent)
      if (error) throw error
    } catch (error) {
      console.error('Chat not loaded:', error)
      // The view already shows that the messages could not be loaded.
      if (!isCurrent() || hasFailed.value) return
      showApiErrorMessage(error, 'chat.error.loadChatInfoFailed')
    } finally {
      if (isCurrent()) loading.value = false
    }
  }

  return {
    ...group,
    loading,
    hasFailed,
    loadUserOrGroup,
  }
}
