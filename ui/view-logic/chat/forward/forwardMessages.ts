import { until } from '@vueuse/core'
import { SendCode } from '@/enum'
import { buildForwardWireMessage } from '@/store/services/MessageBuilder'
import { sendOptimisticMessage, whenDelivered } from '@/store/services/optimisticSend'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import type { Chat, Message } from '@/types'

const CONNECTION_TIMEOUT_MS = 15_000

/** What is sent; its new chat and sender come with the sending. */
export type ForwardContent = Pick<Message, 'messageType' | 'content' | 'extend'>

/**
 * Sends a copy of each message to each chat. `tellSuccess` is called when the server has answered for all copies, with the
 * number of chats that got theirs; the notice of failed messages names the others.
 */
export async function forwardMessages(
  messages: readonly ForwardContent[],
  targets: readonly Pick<Chat, 'id' | 'type'>[],
  tellSuccess: (chatCount: number) => void,
): Promise<void> {
  const connection = useWsStore()
  const userStore = useUserStore()
  const userId = userStore.user?.id
  // All are made before the first one leaves: if one can't be, a second try sends none twice.
  const copies = messages.map((message) => targets.map(({ id, type }) => buildForwardWireMessage(message, id, type)))
  let waitsForLink = true
  for (const [place, sameCopies] of copies.entries()) {
    if (place > 0) {
      // Hundreds of them at once would hold up the window, and without a link only a few dozen can wait.
      await new Promise((resolve) => setTimeout(resolve))
      if (waitsForLink) await until(() => connection.connected).toBe(true, { timeout: CONNECTION_TIMEOUT_MS })
      waitsForLink = connection.connected
    }
    if (userStore.user?.id !== userId) throw new Error('The sign-in has ended on the way')
    for (const copy of sameCopies) sendOptimisticMessage(SendCode.MESSAGE, copy)
  }
  void countChatsReached(copies.flat()).then((count) => count && tellSuccess(count))
}

async function countChatsReached(copies: readonly Message[]): Promise<number> {
  const delivered = new Set(await whenDelivered(copies))
  const missed = copies.filter((copy) => !delivered.has(copy))
  const chatsOf = (messages: readonly Message[]): number => new Set(messages.map(({ chatId }) => chatId)).size
  return chatsOf(copies) - chatsOf(missed)
}
