import { ChatType, MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Message } from '@/types'
import { normalizeSnowflakeId } from './snowflake'

/** The notice that replaces a recalled message. */
export const asRecallNotice = (message: Message): Message => ({
  ...message,
  content: hookTranslate('message.recall'),
  messageType: MessageType.EVENT,
})

/** For places that don't show quotes: what isn't shown there must not be forwarded. */
export function withoutQuote(message: Message): Message {
  const { quoteMessage, ...extend } = message.extend ?? {}
  return quoteMessage ? { ...message, extend } : message
}

/** The server uses the receiver's id as the id of a friend chat; for received messages the chat is the sender's. */
export const chatIdOf = (
  { chatId, chatType, fromId }: Pick<Message, 'chatId' | 'chatType' | 'fromId'>,
  userId: string | undefined,
): string => (chatType === ChatType.GROUP || fromId === userId ? chatId : fromId)

export const isMessage = (value: unknown): value is Message => typeof value === 'object' && value !== null

const toText = (value: unknown): string | undefined =>
  value === null || typeof value === 'object' || value === undefined ? undefined : String(value)

const toTime = (value: unknown): number | undefined =>
  typeof value === 'number' || typeof value === 'string' ? Number(value) || undefined : undefined

const EXTEND_TEXTS = ['url', 'fileName', 'fileExt'] as const

function toExtend(extend?: Message['extend'] | null): Message['extend'] {
  // Some plug-ins send `extend` as a text.
  if (typeof extend !== 'object' || extend === null) return extend ?? undefined
  const odd = EXTEND_TEXTS.filter((field) => field in extend && typeof extend[field] !== 'string')
  return odd.length ? { ...extend, ...Object.fromEntries(odd.map((field) => [field, toText(extend[field])])) } : extend
}

/** Converts every field to its declared type: other clients may send anything. */
export const toMessage = (sent: Message): Message => ({
  ...sent,
  id: normalizeSnowflakeId(sent.id) ?? '',
  chatId: toText(sent.chatId) ?? '',
  fromId: toText(sent.fromId) ?? '',
  chatType: sent.chatType === ChatType.GROUP ? ChatType.GROUP : ChatType.FRIEND,
  messageType: toText(sent.messageType) ?? '',
  content: toText(sent.content),
  timestamp: toTime(sent.timestamp),
  extend: toExtend(sent.extend),
})

/**
 * Prepares a received message. `mine` and `localStatus` are local: `mine` is derived from the sender, also for quoted and
 * bundled messages, and `localStatus` is removed.
 */
export function toReceivedMessage(sent: Message, userId: string | undefined): Message {
  const message = toMessage(sent)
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

/** The messages of a merged forward, as they are shown; empty if its list is invalid. */
export const bundledMessages = ({ extend }: Pick<Message, 'extend'>): Message[] =>
  Array.isArray(extend?.messageList) ? extend.messageList.filter(isMessage).map(withoutQuote) : []
