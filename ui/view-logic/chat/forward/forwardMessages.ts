import { until } from '@vueuse/core'
import { whileSignedIn } from '@/api/session'
import { SendCode } from '@/enum'
import { buildForwardWireMessage } from '@/store/services/MessageBuilder'
import { sendOptimisticMessage, whenDelivered } from '@/store/services/optimisticSend'
import { useWsStore } from '@/store/wsStore'
import type { Chat, Message } from '@/types'

const CONNECTION_TIMEOUT_MS = 15_000

/** The content of a copy. The target chat and the sender are set when it is sent. */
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
  // Create all copies first: if one fails, nothing has been sent, and a retry sends no duplicates.
  const copies = messages.map((message) => targets.map(({ id, type }) => buildForwardWireMessage(message, id, type)))
  let waitsForLink = true
  for (const [place, sameCopies] of copies.entries()) {
    if (place > 0) {
      // Yield to the page between messages, and wait for the connection: the outgoing queue holds only a few dozen
      // frames.
      await whileSignedIn(new Promise((resolve) => setTimeout(resolve)))
      if (waitsForLink)
        await whileSignedIn(until(() => connection.connected).toBe(true, { timeout: CONNECTION_TIMEOUT_MS }))
      waitsForLink = connection.connected
    }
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
