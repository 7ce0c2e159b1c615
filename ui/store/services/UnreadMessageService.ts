import { ChatType } from '@/enum'
import type { Chat, ReadMark } from '@/types'
import { findChat } from '../chat/chatList'

type UnreadIds = Record<string, string[]>

/** Read marks only move forward: an answer can be older than what is known. */
const later = (known: number | undefined, time: number): number => Math.max(known ?? time, time)

/** What is unread is known to this client alone: the ids of the messages, by chat. */
export class UnreadMessageService {
  /** Returns how many messages of the chat are unread now. */
  static addUnreadMessage(unread: UnreadIds, chatId: string, messageId: string): number {
    const ids = unread[chatId] ?? []
    if (!ids.includes(messageId)) unread[chatId] = [...ids, messageId]
    return unread[chatId]?.length ?? 0
  }

  static clearUnreadMessages(unread: UnreadIds, chatId: string): void {
    if (unread[chatId]?.length) unread[chatId] = []
  }

  static updateUnreadCounts(list: readonly Chat[], unread: UnreadIds): void {
    for (const chat of list) chat.unreadCount = unread[chat.id]?.length ?? 0
  }

  /** The mark of a group member says nothing about the friend chat with them. */
  static setPeerLastReadTimeFromReceipt(list: readonly Chat[], receipt: ReadMark): void {
    if (receipt.chatType === ChatType.GROUP || !receipt.timestamp) return
    const chat = findChat(list, receipt.fromId)
    if (chat?.type === ChatType.FRIEND) this.setCurrentChatPeerLastReadTime(chat, receipt.timestamp)
  }

  static setCurrentChatLastReadTime(chat: Chat | null | undefined, time: number): void {
    if (chat) chat.lastReadTime = later(chat.lastReadTime, time)
  }

  static setCurrentChatPeerLastReadTime(chat: Chat | null | undefined, time: number): void {
    if (chat) chat.peerLastReadTime = later(chat.peerLastReadTime, time)
  }

  static getFirstUnreadChat(list: readonly Chat[]): Chat | null {
    return list.find((chat) => (chat.unreadCount ?? 0) > 0) ?? null
  }
}
