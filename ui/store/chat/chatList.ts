import { type Ref, reactive, ref, toRaw } from 'vue'
import type { Chat } from '@/types'

/** The chat list, pinned chats first. A new list takes its place whenever its order or its members change. */
export type ChatList = Ref<Chat[]>

/** What would otherwise cost a walk through thousands of chats for every message. */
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

/** A place in the list as it will be when the chat is put there. */
type Place = (list: readonly Chat[]) => number

export const FIRST: Place = () => 0
export const LAST: Place = (list) => list.length

/** The place that a chat has now. It is known by the next chat, since others may come and go. */
export function placeOf(list: readonly Chat[], chat: Chat): Place {
  const position = positionOf(list, chat)
  const next = toRaw(list)[position + 1]
  return (later) => {
    const found = next ? later.indexOf(next) : later.length
    return found < 0 ? position : found
  }
}

/** Wherever a chat is put, the pinned ones stay the head of the list. */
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

/** The same through all changes made here; a list that came from elsewhere begins a new one. */
export const lineageOf = (list: readonly Chat[]): unknown => indexOf(list)

/** Whether it is this very record that the list holds: a reload brings new ones. */
export const isListed = (list: readonly Chat[], chat: Chat): boolean => indexOf(list).byId.get(chat.id) === toRaw(chat)

const positionOf = (list: readonly Chat[], chat: Chat): number => toRaw(list).indexOf(toRaw(chat))

/** Puts a chat into the list, right behind the pinned ones unless told otherwise. */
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
