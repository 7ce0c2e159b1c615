import { computed, onScopeDispose, ref } from 'vue'
import { messageError } from '@/constants/toasts'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { displayInFriendContext } from '@/store/services/displayName'
import { useUserStore } from '@/store/userStore'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useOpenGroup } from './useOpenGroup'

/** What the open chat needs from the server: its group or friend, and the latest messages. */
export function useChatInit() {
  const chatStore = useChatStore()
  const userStore = useUserStore()
  const { changeGroup, loadGroup, ...group } = useOpenGroup()
  const loading = ref(false)
  /** The latest messages could not be loaded. */
  const hasFailed = computed(() => !!chatStore.openId && chatStore.hasFailedToLoad(chatStore.openId))

  // A load that outlives its opening still files its messages, but it no longer speaks for this view.
  let opening = 0
  const inThisOpening = (): (() => boolean) => {
    const own = opening
    return () => own === opening
  }
  onScopeDispose(() => {
    opening += 1
  })

  async function loadMessages(chatId: string, chatType: ChatType): Promise<void> {
    const stands = inThisOpening()
    loading.value = true
    try {
      await chatStore.loadLatestMessages(chatId, chatType)
    } catch (error) {
      console.error('Messages not loaded:', error)
      if (stands()) messageError(hookTranslate('chat.error.loadMessagesFailed'))
    } finally {
      if (stands()) loading.value = false
    }
  }

  async function loadFriend(chatId: string): Promise<void> {
    // Whoever opened the chat has mostly asked for the same profile already.
    const peer = await userStore.fetchUser(chatId)
    void chatStore.updateChat(chatId, displayInFriendContext(peer), peer.avatar ?? '', false, false)
  }

  async function loadUserOrGroup(chatId: string, chatType: ChatType): Promise<void> {
    opening += 1
    const stands = inThisOpening()
    const isGroup = chatType === ChatType.GROUP
    changeGroup(isGroup ? chatId : undefined)
    loading.value = true
    try {
      if (!isGroup) {
        const messages = loadMessages(chatId, chatType)
        await loadFriend(chatId).finally(() => messages)
        return
      }
      const error = await loadGroup(chatId)
      if (!stands()) return
      // What the group is called and who is in it can wait; what was said there can't.
      if (group.isValidatedUser.value) await loadMessages(chatId, chatType)
      if (error) throw error
    } catch (error) {
      console.error('Chat not loaded:', error)
      // When nothing can be loaded, once is enough to say so.
      if (!stands() || hasFailed.value) return
      showApiErrorMessage(error, 'chat.error.loadChatInfoFailed')
    } finally {
      if (stands()) loading.value = false
    }
  }

  return {
    ...group,
    loading,
    hasFailed,
    loadUserOrGroup,
    readMessage: chatStore.sendRead,
  }
}
