import { messageTypeInfo } from '@/constants/messageTypes'
import { ChatType } from '@/enum'
import type { Collect, CollectExtend, Message } from '@/types'
import { readRecord } from './readRecord'
import { withoutQuote } from './receivedMessage'

/** The fields that describe a message of any other type without text, in order of preference. */
const ANY_NAME_FIELDS = ['url', 'fileName', 'title', 'name']

const pickNonEmptyString = (values: readonly unknown[]): string =>
  values.flatMap((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean) ?? ''

export function resolveCollectContent({ messageType, content, extend }: Message): string {
  const fields = readRecord(extend)
  const { nameFields = ANY_NAME_FIELDS } = messageTypeInfo(messageType)
  return pickNonEmptyString([content, ...nameFields.map((field) => fields[field])])
}

function buildCollectExtendFromMessage({ id, chatId, chatType, extend }: Message): string {
  const source = Object.entries({ sourceMessageId: id, chatId, chatType }).filter(([, value]) => value)
  const record = { ...readRecord(extend), ...Object.fromEntries(source) }
  return Object.keys(record).length ? JSON.stringify(record) : ''
}

/** Converts a message into a favourite. */
export const buildCollectFromMessage = (message: Message): Collect => ({
  fromId: message.fromId,
  content: resolveCollectContent(message),
  messageType: message.messageType,
  extend: buildCollectExtendFromMessage(message),
  sendTime: message.timestamp,
  chatId: message.chatId || undefined,
  sourceMessageId: message.id || undefined,
})

export const parseCollectExtendObject = (extend: Collect['extend']): CollectExtend => readRecord(extend)

const textOf = (value: unknown): string | undefined => (typeof value === 'string' && value ? value : undefined)

export const resolveCollectSourceMessageId = ({ sourceMessageId, extend }: Collect): string | undefined =>
  sourceMessageId || textOf(parseCollectExtendObject(extend).sourceMessageId)

export const resolveCollectChatId = ({ chatId, extend }: Collect): string | undefined =>
  chatId || textOf(parseCollectExtendObject(extend).chatId)

export const resolveCollectChatType = ({ extend }: Collect): ChatType | undefined =>
  Object.values(ChatType).find((type) => type === parseCollectExtendObject(extend).chatType)

export const hasCollectSourceChat = (collect: Collect): boolean => resolveCollectChatId(collect) !== undefined

/** The id of the collected message; a note has only its own id. */
export const resolveCollectedId = (collect: Collect): string | undefined =>
  resolveCollectSourceMessageId(collect) ?? collect.id

/** Converts a favourite back into a message, to show and forward it. */
export const collectToMessage = (collect: Collect): Message =>
  withoutQuote({
    id: '',
    fromId: collect.fromId ?? '',
    content: collect.content,
    messageType: collect.messageType,
    chatId: resolveCollectChatId(collect) ?? '',
    chatType: resolveCollectChatType(collect) ?? ChatType.FRIEND,
    mine: false,
    timestamp: collect.sendTime ?? Date.now(),
    extend: parseCollectExtendObject(collect.extend),
  })
