/*
 * Takes chat frames and answers queries for past messages. Frames go to the post, which also
 * supplies the history of the caller's chats. A chat id that belongs to a meeting is answered from
 * that meeting's talk instead. The server-wide page reads the stored conversations directly, so it
 * demands a permission first. Both paged queries share one filter.
 */
import type { ChatType } from '../../../ui/enum'
import type { Message, ReadReceipt } from '../../../ui/types'
import { cutPage } from '../cutPage'
import type { Practice } from '../practice'
import { on, onFrame } from '../router'
import { conversationOf, dateText, findPerson } from '../state/organisation'
import { Refusal } from '../texts'
import { demand } from './config'
import { findMeeting } from './meetings'

/**
 * The routes name the chat type differently, as "type" or "chatType", so the caller passes the
 * name.
 */
const chatOf = (query: URLSearchParams, typeName: string) => ({
  id: query.get('chatId') ?? '',
  type: query.get(typeName) as ChatType,
})

function matches({ messageType, content = '', extend, timestamp }: Message, query: URLSearchParams) {
  const text = query.get('searchText')?.toLowerCase() ?? ''
  const type = query.get('messageType')
  // The range comes as a repeated dateRange or as startDate and endDate. Without either, the
  // bounds "" and "9999" let each day through, because days are compared as text.
  const [from = '', to = '9999'] = query.getAll('dateRange').concat(query.getAll('startDate'), query.getAll('endDate'))
  // The time is cut off so that the last day counts in full. With it, a message from the afternoon
  // of the end date would sort after that date.
  const day = dateText(timestamp).slice(0, 10)
  return (
    `${content} ${extend?.fileName ?? ''}`.toLowerCase().includes(text) &&
    (!type || type === messageType) &&
    day >= from &&
    day <= to
  )
}

export const messages = ({ organisation, post }: Practice) => [
  onFrame('message', ({ me, message }) => post.accept(me, message)),
  onFrame('back', ({ me, message }) => post.recall(me, message)),
  onFrame<ReadReceipt>('read', ({ me, message }) => post.read(me, message)),
  // An acknowledgement that this server doesn't need: it uses pings.
  onFrame('ack', () => undefined),

  on('GET /tiq/sdk/message/query', ({ me, query }) => {
    const chat = chatOf(query, 'type')
    if (organisation.meetings.has(chat.id)) return findMeeting(organisation, chat.id, me).talk
    // A missing, zero or unreadable page size becomes 100.
    return post.history(me, chat, Number(query.get('pageSize')) || 100)
  }),

  on('GET /tiq/sdk/message/query/page', ({ me, query }) => {
    const found = post.history(me, chatOf(query, 'chatType')).filter((message) => matches(message, query))
    // The reversal works in place, but on the array that the filter made, so the history keeps its
    // order.
    return { records: cutPage(found.reverse(), query, 100), total: found.length }
  }),

  on('GET /tiq/server/message/page', ({ me, query }) => {
    demand(me, 'tiq:plugin:system')
    const { id: chatId, type: chatType } = chatOf(query, 'chatType')
    const fromId = query.get('fromId') ?? ''
    const ids = organisation.conversations.get(conversationOf({ chatId, chatType, fromId })) ?? []
    // Ids without a stored message give an empty array and drop out.
    const found = ids
      .flatMap((id) => organisation.messages.get(id) ?? [])
      .filter((message) => (!fromId || message.fromId === fromId) && matches(message, query))
    return { records: cutPage(found.reverse(), query), total: found.length }
  }),

  on('GET /tiq/sdk/message/query/getReadTime', ({ me, query }) => {
    const [chatId = '', readerId = ''] = [query.get('chatId') ?? '', query.get('fromId') ?? '']
    // The caller must be the reader or the other side of the chat.
    if (![chatId, readerId].includes(me.user.id)) throw new Refusal('FORBIDDEN')
    return findPerson(organisation, readerId).reads.get(chatId)?.toString()
  }),
]
