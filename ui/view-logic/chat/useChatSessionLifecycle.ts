import { type Ref, watch } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import { ChatType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { useWsStore } from '@/store/wsStore'
import type { Chat, User } from '@/types'

const READ_DELAY_MS = 1000

interface Options {
  chat: Readonly<Ref<Chat | null>>
  user: Readonly<Ref<User | null>>
  /** Makes the composer ready for the new chat. */
  changeComposer(): Promise<void>
  loadUserOrGroup(chatId: string, chatType: ChatType, user: User): Promise<void>
  readMessage(chat: Chat): void
}

/** What happens when the user opens a chat or goes on to another. */
export function useChatSessionLifecycle({ chat, user, changeComposer, loadUserOrGroup, readMessage }: Options): void {
  const chatStore = useChatStore()
  const connection = useWsStore()

  async function loadReadTimes(peerId: string, userId: string): Promise<void> {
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
    (key, _, onCleanup) => {
      const opened = chat.value
      if (!key || !opened?.id) return
      void changeComposer()
      if (!user.value) return
      void loadUserOrGroup(opened.id, opened.type, user.value)
      if (opened.type === ChatType.FRIEND) void loadReadTimes(opened.id, user.value.id)
      if (connection.wsApi.isOpen()) readMessage(opened)
      else {
        const timer = setTimeout(readMessage, READ_DELAY_MS, opened)
        onCleanup(() => clearTimeout(timer))
      }
    },
    { immediate: true },
  )
}
