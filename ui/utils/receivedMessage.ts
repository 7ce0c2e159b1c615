import { ChatType, MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Message } from '@/types'

/** What is left of a message after its sender has taken it back. */
export const asRecallNotice = (message: Message): Message => ({
  ...message,
  content: hookTranslate('message.recall'),
  messageType: MessageType.EVENT,
})

/** To its reader a friend chat is known by the other side; the server names it by its receiver. */
export const chatIdOf = (
  { chatId, chatType, fromId }: Pick<Message, 'chatId' | 'chatType' | 'fromId'>,
  userId: string | undefined,
): string => (chatType === ChatType.GROUP || fromId === userId ? chatId : fromId)

const isMessage = (value: unknown): value is Message => typeof value === 'object' && value !== null

/**
 * A message from outside as it counts here. Whose it is follows from its sender alone, also for the messages inside it,
 * and how it was sent is known only to the client that sent it.
 */
export function toReceivedMessage(message: Message, userId: string | undefined): Message {
  const received: Message = { ...message, mine: message.fromId === userId }
  delete received.localStatus

  const { quoteMessage, messageList } = message.extend ?? {}
  if (isMessage(quoteMessage)) {
    received.extend = { ...message.extend, quoteMessage: toReceivedMessage(quoteMessage, userId) }
  } else if (Array.isArray(messageList)) {
    received.extend = {
      ...message.extend,
      messageList: messageList.filter(isMessage).map((inner) => toReceivedMessage(inner, userId)),
    }
  }
  return received.messageType === MessageType.BACK ? asRecallNotice(received) : received
}
