import { toRaw } from 'vue'
import { ChatApi } from '@/api/ChatApi'
import { isNotFoundError, isTiqApiError } from '@/api/TiqApiError'
import { hookTranslate } from '@/locales'
import type { Chat } from '@/types'
import { coalesce } from '@/utils/async'
import {
  type ChatList,
  countPinned,
  FIRST,
  findChat,
  insertChat,
  isListed,
  LAST,
  lineageOf,
  moveChat,
  placeOf,
  removeChat,
} from '../chat/chatList'

/** A chat below this position moves up when a message arrives, unless there are as many pinned chats. */
const THRESHOLD = 10

interface Move {
  isSaved: boolean
  undo(): void
}

/**
 * Chats that new messages have moved to the top, by id, the latest last. A saved move stays until the list is requested
 * again: the response to an earlier request may lack it.
 */
const moves = new Map<string, Move>()

/**
 * Saves one move after another, and each chat only once: after an absence thousands of messages arrive at once, and all
 * other requests would wait for theirs.
 */
const saveMoves = coalesce(async () => {
  for (const [id, move] of moves) {
    if (move.isSaved) continue
    try {
      await ChatApi.move(id)
      move.isSaved = true
    } catch (error) {
      console.error('Chat not moved up:', error)
      // The chat has moved again since: that move is still to be saved.
      if (moves.get(id) !== move) continue
      moves.delete(id)
      move.undo()
    }
  }
})

/**
 * Changes of the chat list: applied at once and reverted if the server refuses, unless the chat was changed or reloaded
 * since.
 */
export class ChatManagementService {
  /**
   * Saves a chat that the list already shows, and removes it if the server refuses. `name` replaces a placeholder in
   * `chat.name`. Returns false if the server didn't answer.
   */
  static async saveNewChat(chats: ChatList, chat: Chat, name = chat.name): Promise<boolean> {
    try {
      await ChatApi.add({ ...chat, name })
    } catch (error) {
      console.error(hookTranslate('logs.chat.addFailed'), error)
      if (!isTiqApiError(error)) return false
      removeChat(chats, chat)
    }
    return true
  }

  static async deleteChat(chats: ChatList, id: string): Promise<boolean> {
    const chat = findChat(chats.value, id)
    if (!chat) return false
    const place = placeOf(chats.value, chat)
    removeChat(chats, chat)
    const lineage = lineageOf(chats.value)
    try {
      await ChatApi.delete(id)
      return true
    } catch (error) {
      // Already deleted on another device.
      if (isNotFoundError(error)) return true
      console.error('Chat not deleted:', error)
      if (lineageOf(chats.value) === lineage && !findChat(chats.value, id)) insertChat(chats, chat, place)
      return false
    }
  }

  static async topChat(chats: ChatList, id: string): Promise<boolean> {
    const chat = findChat(chats.value, id)
    return chat ? this.pin(chats, chat, true) : false
  }

  static async cancelTopChat(chats: ChatList, id: string): Promise<boolean> {
    const chat = findChat(chats.value, id)
    return chat?.top ? this.pin(chats, chat, false) : false
  }

  private static async pin(chats: ChatList, chat: Chat, top: boolean): Promise<boolean> {
    const before = { top: chat.top, place: placeOf(chats.value, chat) }
    chat.top = top
    moveChat(chats, chat, top ? FIRST : LAST)
    try {
      await (top ? ChatApi.top(chat.id) : ChatApi.cancelTop(chat.id))
      return true
    } catch (error) {
      console.error('Chat neither pinned nor unpinned:', error)
      if (isListed(chats.value, chat) && chat.top === top) {
        chat.top = before.top
        moveChat(chats, chat, before.place)
      }
      return false
    }
  }

  static async updateChatInfo(chats: ChatList, id: string, name: string, avatar: string, save = true): Promise<void> {
    const chat = findChat(chats.value, id)
    if (!chat || (chat.name === name && chat.avatar === avatar)) return
    const before = { name: chat.name, avatar: chat.avatar }
    Object.assign(chat, { name, avatar })
    if (!save) return
    try {
      await ChatApi.update(chat)
    } catch (error) {
      console.error('Chat not updated:', error)
      if (chat.name === name && chat.avatar === avatar) Object.assign(chat, before)
    }
  }

  static async moveChatToTop(chats: ChatList, id: string): Promise<void> {
    const head = toRaw(chats.value).slice(0, THRESHOLD + 1)
    const chat = findChat(chats.value, id)
    if (!chat || head.some((first) => first.id === id) || countPinned(head) >= THRESHOLD) return
    const place = placeOf(chats.value, chat)
    moveChat(chats, chat)
    // Deleted first, so that the latest move is the last one.
    moves.delete(id)
    moves.set(id, { isSaved: false, undo: () => isListed(chats.value, chat) && moveChat(chats, chat, place) })
    await saveMoves()
  }

  /** Call it before a request for the list: the response contains the moves that are saved by now. */
  static forgetSavedMoves(): void {
    for (const [id, { isSaved }] of moves) if (isSaved) moves.delete(id)
  }

  /** Puts the chats first that have moved up since the list was requested, the latest before all others. */
  static repeatMoves(list: readonly Chat[]): Chat[] {
    const ranks = new Map([...moves.keys()].map((id, rank) => [id, rank]))
    const rankOf = ({ id }: Chat): number => ranks.get(id) ?? -1
    return list.toSorted((one, other) => rankOf(other) - rankOf(one))
  }
}
