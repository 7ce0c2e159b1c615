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
  /** Makes the composer ready for the new chat. */
  changeComposer(): Promise<void>
  loadUserOrGroup(chatId: string, chatType: ChatType): Promise<void>
  refreshGroupPermissions(groupId: string): Promise<void>
  readMessage(chat: Chat): void
}

/** What happens when the user opens a chat or goes on to another, and when the link comes back. */
export function useChatSessionLifecycle(options: Options): void {
  const { chat, user, changeComposer, loadUserOrGroup, refreshGroupPermissions, readMessage } = options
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
      // Without a link it waits until there is one.
      readMessage(opened)
    },
    { immediate: true },
  )

  // The chat store fetches missed messages; nobody repeats who has read and who may write meanwhile.
  watch(
    () => connection.connected,
    (isConnected) => {
      if (!isConnected || !chat.value || !user.value) return
      if (chat.value.type === ChatType.FRIEND) void loadReadTimes(chat.value, user.value)
      else void refreshGroupPermissions(chat.value.id)
    },
  )
}
