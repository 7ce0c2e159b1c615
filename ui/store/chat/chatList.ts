import { type Ref, reactive, ref, toRaw } from 'vue'
import type { Chat } from '@/types'

/** The chat list, pinned chats first. It is replaced by a new array when its order or its members change. */
export type ChatList = Ref<Chat[]>

/** Indexes of a list, so that a message doesn't cost a loop over thousands of chats. */
interface ChatIndex {
  byId: Map<string, Chat>
  unread: Ref<number>
}

const indexes = new WeakMap<readonly Chat[], ChatIndex>()

function indexOf(list: readonly Chat[]): ChatIndex {
  const chats = toRaw(list)
  let index = indexes.get(chats)
  if (!index) {
    index = {
      byId: new Map(chats.map((chat) => [chat.id, toRaw(chat)])),
      unread: ref(chats.reduce((sum, chat) => sum + (chat.unreadCount ?? 0), 0)),
    }
    indexes.set(chats, index)
  }
  return index
}

function change(chats: ChatList, edit: (list: Chat[], index: ChatIndex) => void): void {
  const index = indexOf(chats.value)
  const next = [...toRaw(chats.value)]
  edit(next, index)
  indexes.set(next, index)
  chats.value = next
}

/** Returns the position at which a chat is inserted into the list. */
type Place = (list: readonly Chat[]) => number

export const FIRST: Place = () => 0
export const LAST: Place = (list) => list.length

/**
 * The current position of a chat, for putting it back later. It is found by the next chat, as others may come and go.
 */
export function placeOf(list: readonly Chat[], chat: Chat): Place {
  const position = positionOf(list, chat)
  const next = toRaw(list)[position + 1]
  return (later) => {
    const found = next ? later.indexOf(next) : later.length
    return found < 0 ? position : found
  }
}

/** Inserts a chat at the given position, but keeps pinned chats before all others. */
function put(list: Chat[], chat: Chat, place: Place): void {
  const pinned = countPinned(list)
  const position = place(list)
  list.splice(chat.top ? Math.min(position, pinned) : Math.max(position, pinned), 0, chat)
}

export function countPinned(list: readonly Chat[]): number {
  let count = 0
  while (list[count]?.top) count += 1
  return count
}

export function findChat(list: readonly Chat[], id: string): Chat | null {
  const chat = indexOf(list).byId.get(id)
  return chat ? reactive(chat) : null
}

export const totalUnread = (list: readonly Chat[]): number => indexOf(list).unread.value

export function setUnreadCount(list: readonly Chat[], chat: Chat, count: number): void {
  const before = chat.unreadCount ?? 0
  if (isListed(list, chat)) indexOf(list).unread.value += count - before
  if (count !== before) chat.unreadCount = count
}

/** Identifies a list through all changes made here. A reloaded list has a new identity. */
export const lineageOf = (list: readonly Chat[]): unknown => indexOf(list)

/** Returns true if the list holds this very record: a reload replaces the records. */
export const isListed = (list: readonly Chat[], chat: Chat): boolean => indexOf(list).byId.get(chat.id) === toRaw(chat)

const positionOf = (list: readonly Chat[], chat: Chat): number => toRaw(list).indexOf(toRaw(chat))

/** Adds a chat to the list, by default right after the pinned ones. */
export function insertChat(chats: ChatList, chat: Chat, place = FIRST): void {
  const added = toRaw(chat)
  change(chats, (list, index) => {
    put(list, added, place)
    index.byId.set(added.id, added)
    index.unread.value += added.unreadCount ?? 0
  })
}

export function removeChat(chats: ChatList, chat: Chat): void {
  if (!isListed(chats.value, chat)) return
  const removed = toRaw(chat)
  change(chats, (list, index) => {
    list.splice(list.indexOf(removed), 1)
    index.byId.delete(removed.id)
    index.unread.value -= removed.unreadCount ?? 0
  })
}

export function moveChat(chats: ChatList, chat: Chat, place = FIRST): void {
  const moved = toRaw(chat)
  change(chats, (list) => {
    list.splice(list.indexOf(moved), 1)
    put(list, moved, place)
  })
}
