/*
 * Builds a user's favourites from seeded messages, a few fixed notes and messages whose source is
 * gone. Messages are filtered, converted and mixed with the notes first. Only then is the list cut
 * to `COUNT` and dated, so the place in the list decides the date.
 */
import type { Collect, Message } from '../../../ui/types'
import { chatIdFor, dateText, newId } from '../state/organisation'

const COUNT = 60
const DAY = 86_400_000

const notes = [
  '客户来访：周三上午十点，二楼会议室',
  'Door code of the meeting rooms: ask at the front desk',
  '发票抬头：青禾科技有限公司\n寄送地址：西湖文化广场 5 号\nhttps://example.com/invoices',
  'Release checklist\n1. Notes\n2. Installers\n3. Announcement',
]

/**
 * Without content, a file is kept under its name and anything else under its url. An image with
 * neither content nor url, such as `lost.png`, gets an empty string.
 */
function keep(message: Message, readerId: string): Collect {
  const { id, fromId, content, messageType, timestamp, chatType, extend } = message
  const chatId = chatIdFor(readerId, message)
  return {
    fromId,
    content: content || (messageType === 'file' ? extend?.fileName : extend?.url) || '',
    messageType,
    extend: JSON.stringify({ ...extend, sourceMessageId: id, chatId, chatType }),
    sendTime: timestamp,
    chatId: chatId || undefined,
    sourceMessageId: id,
  }
}

/** Favourites whose source is gone: a group that the user has left, and two messages without a chat. */
const strange = (fromId: string, leftGroupId: string): Message[] =>
  [
    { chatId: leftGroupId, messageType: 'text', content: '摄影展的照片已经选好了' },
    { chatId: '', messageType: 'image', extend: { fileName: 'lost.png' } },
    { chatId: '', messageType: 'poll', content: 'Where to eat on Friday?' },
  ].map((message) => ({ ...message, id: newId(), fromId, chatType: 'group', timestamp: Date.now() - 40 * DAY }))

interface Origin {
  readerId: string
  messages: readonly Message[]
  /** A group that the user has left, and a member of it. */
  leftGroupId: string
  memberId: string
}

/** A user's favourites, newest first: every message type and some notes. */
export function collects({ readerId, messages, leftGroupId, memberId }: Origin): Collect[] {
  // Private messages count only if the reader sent or received them. A missing timestamp is taken
  // as 0 and passes as old.
  const isWorthKeeping = ({ chatType, chatId, fromId, messageType, timestamp = 0 }: Message) =>
    (chatType === 'group' || [chatId, fromId].includes(readerId)) &&
    !['event', 'back'].includes(messageType) &&
    timestamp < Date.now() - DAY
  const kept = messages.filter(isWorthKeeping)
  const own = notes.map((content): Collect => ({ content, messageType: 'text' }))
  const keepAll = (some: readonly Message[]) => some.map((message) => keep(message, readerId))
  // With at least 12 kept messages, the three strange ones stand at places 13 to 15, well before
  // the cut. Entries are two hours apart, a twelfth of a day, so the one at place 12 is dated a
  // day ago.
  return [
    ...own.slice(0, 1),
    ...keepAll([...kept.slice(0, 12), ...strange(memberId, leftGroupId)]),
    ...own.slice(1),
    ...keepAll(kept.slice(12)),
  ]
    .slice(0, COUNT)
    .map((collect, place) => ({ ...collect, id: newId(), createTime: dateText(Date.now() - (place * DAY) / 12) }))
}
