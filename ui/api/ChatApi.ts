import type { Chat } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export class ChatApi {
  static url = '/tiq/server/chat'

  /** The chats that aren't pinned. */
  static list() {
    return FetchRequest.get<Chat[]>(`${this.url}/list`, true)
  }
  static topList() {
    return FetchRequest.get<Chat[]>(`${this.url}/topList`, true)
  }
  static add(chat: Chat) {
    return FetchRequest.post(this.url, JSON.stringify(chat), true)
  }
  /** The server doesn't count unread messages, this client does. */
  static update(chat: Chat) {
    return FetchRequest.put(this.url, JSON.stringify({ ...chat, unreadCount: 0 }), true)
  }
  static move(chatId: string) {
    return FetchRequest.get(this.url + path`/move?chatId=${chatId}`, true)
  }
  static top(chatId: string) {
    return FetchRequest.get(this.url + path`/top?chatId=${chatId}`, true)
  }
  static cancelTop(chatId: string) {
    return FetchRequest.get(this.url + path`/cancelTop?chatId=${chatId}`, true)
  }
  static delete(chatId: string) {
    return FetchRequest.del(this.url + path`/${chatId}`, '', true)
  }
}
