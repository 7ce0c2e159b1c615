import { type Ref, watch } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import { ChatType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { useMessageStore } from '@/store/messageStore'
import { useWsStore } from '@/store/wsStore'
import type { Chat, User } from '@/types'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  user: Readonly<Ref<User | null>>
  /** Prepares the composer for another chat. */
  changeComposer(): Promise<void>
  loadUserOrGroup(chatId: string, chatType: ChatType): Promise<void>
  refreshGroupPermissions(groupId: string): Promise<void>
}

/** Loads what the user opens, and updates it after a reconnect. The chat store marks it as read once it is loaded. */
export function useChatSessionLifecycle(options: Options): void {
  const { chat, user, changeComposer, loadUserOrGroup, refreshGroupPermissions } = options
  const chatStore = useChatStore()
  const connection = useWsStore()

  async function loadReadTimes({ id: peerId }: Chat, { id: userId }: User): Promise<void> {
    try {
      const [own, peer] = await Promise.all([
        MessageApi.getReadTime(peerId, userId),
        MessageApi.getReadTime(userId, peerId),
      ])
      if (own) chatStore.setCurrentChatLastReadTime(Number(own), peerId)
      if (peer) chatStore.setCurrentChatPeerLastReadTime(Number(peer), peerId)
    } catch (error) {
      console.error('Read marks not loaded:', error)
    }
  }

  watch(
    () => chat.value && `${chat.value.type}:${chat.value.id}`,
    () => {
      const opened = chat.value
      if (!opened?.id) return
      useMessageStore().leaveMultiple()
      void changeComposer()
      if (!user.value) return
      void loadUserOrGroup(opened.id, opened.type)
      if (opened.type === ChatType.FRIEND) void loadReadTimes(opened, user.value)
    },
    { immediate: true },
  )

  // The chat store loads missed messages. Read marks and permissions must be requested again here.
  watch(
    () => connection.connected,
    (isConnected) => {
      if (!isConnected || !chat.value || !user.value) return
      if (chat.value.type === ChatType.FRIEND) void loadReadTimes(chat.value, user.value)
      else void refreshGroupPermissions(chat.value.id)
    },
  )
}
