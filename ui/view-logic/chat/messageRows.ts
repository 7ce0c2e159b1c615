import { messageTypeInfo } from '@/constants/messageTypes'
import { MessageType } from '@/enum'
import type { Message } from '@/types'

/** The rows of a message list, from top to bottom. Keys stay the same when the rows are rebuilt. */
export type ChatMessageRowItem =
  | { type: 'divider'; key: string; timestamp: number }
  | { type: 'unread'; key: string }
  | { type: 'message'; key: string; message: Message; messageIndex: number }

const CHAT_MESSAGE_BASE_ROW_HEIGHT = 86
const CHAT_MESSAGE_TEXT_LINE_HEIGHT = 22
const TEXT_CHARS_PER_LINE = 42
const CHAT_MESSAGE_DIVIDER_HEIGHT = 44
const CHAT_MESSAGE_UNREAD_DIVIDER_HEIGHT = 36
/** Margin below each row. All heights include it. */
export const CHAT_MESSAGE_ROW_MARGIN = 10
export const TIME_DIVIDER_GAP_MS = 5 * 60_000

const QUOTE_HEIGHT = 36

/**
 * The first message with an unread id. If none of them is loaded, the first one after the last read time. Notices don't
 * count.
 */
function resolveUnreadDividerMessageId(
  messages: readonly Message[],
  unreadMessageIds: readonly string[],
  unreadAnchorTime = Number.POSITIVE_INFINITY,
): string | undefined {
  const unread = new Set(unreadMessageIds)
  const find = (isUnread: (message: Message) => boolean): string | undefined =>
    messages.find((message) => message.messageType !== MessageType.EVENT && !!message.id && isUnread(message))?.id
  return find(({ id }) => unread.has(id)) ?? find(({ timestamp = 0 }) => timestamp > unreadAnchorTime)
}

export const resolveUnreadAnchorTime = (unreadCount = 0, lastReadTime?: number): number | undefined =>
  unreadCount > 0 ? lastReadTime : undefined

function shouldShowChatTimeDivider(
  index: number,
  timestamp: number | undefined,
  messages: readonly Message[],
): timestamp is number {
  if (!timestamp) return false
  return index === 0 || timestamp - (messages[index - 1]?.timestamp ?? 0) > TIME_DIVIDER_GAP_MS
}

export function buildChatMessageRows(
  messages: readonly Message[],
  { unreadAnchorTime, unreadMessageIds = [] }: { unreadAnchorTime?: number; unreadMessageIds?: readonly string[] } = {},
): ChatMessageRowItem[] {
  const dividerMessageId = resolveUnreadDividerMessageId(messages, unreadMessageIds, unreadAnchorTime)
  return messages.flatMap((message, index) => {
    const { id, timestamp } = message
    const rows: ChatMessageRowItem[] = []
    if (shouldShowChatTimeDivider(index, timestamp, messages))
      rows.push({ type: 'divider', key: `divider-${id || index}`, timestamp })
    if (id === dividerMessageId) rows.push({ type: 'unread', key: `unread-divider-${id}` })
    rows.push({ type: 'message', key: id || `message-${index}`, message, messageIndex: index })
    return rows
  })
}

/** Reuses the previous objects of unchanged rows, so that their components don't render again. */
export function keepKnownRows(
  rows: readonly ChatMessageRowItem[],
  before: readonly ChatMessageRowItem[] = [],
): ChatMessageRowItem[] {
  const known = new Map<string, Readonly<Record<string, unknown>>>(before.map((row) => [row.key, row]))
  return rows.map((row) => {
    const old = known.get(row.key)
    return old && Object.entries(row).every(([field, value]) => old[field] === value) ? (old as typeof row) : row
  })
}

/** Approximate text length, without faces and HTML tags. */
const stripMessageContent = (content = ''): string =>
  content
    .replace(/face\[[^[\]]+\]/g, ' ')
    .replace(/<[^<>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()

function estimateTextMessageHeight(content?: string): number {
  const lines = Math.max(1, Math.ceil(stripMessageContent(content).length / TEXT_CHARS_PER_LINE))
  return CHAT_MESSAGE_BASE_ROW_HEIGHT + (lines - 1) * CHAT_MESSAGE_TEXT_LINE_HEIGHT
}

function estimateMessageHeight({ messageType, content, extend }: Message): number {
  const { rowHeight = CHAT_MESSAGE_BASE_ROW_HEIGHT } = messageTypeInfo(messageType)
  const height = rowHeight === 'text' ? estimateTextMessageHeight(content) : rowHeight
  return height + (extend?.quoteMessage && messageType !== MessageType.EVENT ? QUOTE_HEIGHT : 0)
}

// Cached, because the layout is calculated again whenever a row is measured.
const estimates = new WeakMap<ChatMessageRowItem, number>()

/** The estimated height of a row that hasn't been rendered yet. */
export function estimateChatMessageRowHeight(row: ChatMessageRowItem): number {
  const known = estimates.get(row)
  if (known !== undefined) return known
  const height = estimateRowHeight(row)
  estimates.set(row, height)
  return height
}

function estimateRowHeight(row: ChatMessageRowItem): number {
  if (row.type === 'divider') return CHAT_MESSAGE_DIVIDER_HEIGHT + CHAT_MESSAGE_ROW_MARGIN
  if (row.type === 'unread') return CHAT_MESSAGE_UNREAD_DIVIDER_HEIGHT + CHAT_MESSAGE_ROW_MARGIN
  return estimateMessageHeight(row.message) + CHAT_MESSAGE_ROW_MARGIN
}
