/*
 * Keeps each user's chat list and answers with names, pictures and unread counts worked out at the
 * time of the request. Pinned and other chats share one array, whose order is the order shown; the
 * two list routes only filter it by top. Moving, pinning and unpinning take a chat out and put it
 * back at one end.
 */
import type { Chat } from '../../../ui/types'
import type { Practice } from '../practice'
import { on } from '../router'
import type { Organisation, Person } from '../state/organisation'
import { conversationOf } from '../state/organisation'
import { Refusal } from '../texts'

const unreadIn = ({ conversations, messages }: Organisation, me: Person, chat: Chat) => {
  const key = conversationOf({ chatType: chat.type, chatId: chat.id, fromId: me.user.id })
  const read = me.reads.get(chat.id) ?? 0
  const newer = (id: string) => (messages.get(id)?.timestamp ?? 0) > read
  const ids = conversations.get(key) ?? []
  // Counts the messages after the last one that is read or the user's own, so writing counts as
  // having read what came before. With five messages and the last such one at index 2, 5 - 1 - 2
  // gives 2. If there is none, the index is -1 and all five count.
  return ids.length - 1 - ids.findLastIndex((id) => !newer(id) || messages.get(id)?.fromId === me.user.id)
}

export const chats = ({ organisation }: Practice) => {
  /** Returns a saved chat with the current name and picture. */
  const shown = (me: Person, chat: Chat): Chat => {
    const peer = organisation.people.get(chat.id)
    const group = organisation.teams.get(chat.id)?.group
    const own = chat.type === 'group' ? group : peer?.user
    // The saved chat comes first so that current values replace it. A remark wins over the real
    // name, and the saved name remains if the person or group is gone.
    return {
      ...chat,
      name: me.remarks.get(chat.id) ?? own?.name ?? chat.name,
      avatar: own?.avatar ?? chat.avatar,
      unreadCount: unreadIn(organisation, me, chat),
      lastReadTime: me.reads.get(chat.id),
      peerLastReadTime: chat.type === 'friend' ? peer?.reads.get(me.user.id) : undefined,
    }
  }

  const take = (me: Person, id: string | null) => {
    const place = me.chats.findIndex((chat) => chat.id === id)
    // The check matters because splice with -1 would remove the last chat. An unknown id is
    // refused before the list changes.
    const [chat] = place < 0 ? [] : me.chats.splice(place, 1)
    if (!chat) throw new Refusal('NOT_FOUND')
    return chat
  }

  return [
    on('GET /tiq/server/chat/list', ({ me }) => me.chats.filter(({ top }) => !top).map((chat) => shown(me, chat))),
    on('GET /tiq/server/chat/topList', ({ me }) => me.chats.filter(({ top }) => top).map((chat) => shown(me, chat))),

    // Two devices of a user may add the same chat at once: the second request updates it.
    on('POST /tiq/server/chat', ({ me, body }) => {
      const chat = body as Chat
      const known = me.chats.find(({ id }) => id === chat.id)
      // A known chat keeps its place in the list.
      if (known) Object.assign(known, chat)
      else if (organisation.people.has(chat.id) || organisation.teams.has(chat.id)) me.chats.unshift(chat)
      else throw new Refusal('NOT_FOUND')
    }),
    on('PUT /tiq/server/chat', ({ me, body }) => {
      const chat = body as Chat
      const known = me.chats.find(({ id }) => id === chat.id)
      if (!known) throw new Refusal('NOT_FOUND')
      Object.assign(known, chat)
    }),

    on('GET /tiq/server/chat/move', ({ me, query }) => void me.chats.unshift(take(me, query.get('chatId')))),
    on('GET /tiq/server/chat/top', ({ me, query }) => {
      me.chats.unshift({ ...take(me, query.get('chatId')), top: true })
    }),
    on('GET /tiq/server/chat/cancelTop', ({ me, query }) => {
      // An unpinned chat goes to the end, while a pinned or moved one goes to the front.
      me.chats.push({ ...take(me, query.get('chatId')), top: false })
    }),
    on('DELETE /tiq/server/chat/:id', ({ me, params }) => void take(me, params.id)),
  ]
}
