import type { Message, Page } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

/** The history that the server keeps. */
export class MessageApi {
  static url = '/tiq/sdk/message/query'

  /** The latest messages of a conversation. */
  static list(chatId: string, fromId: string, type: string, pageSize: number) {
    return FetchRequest.get<Message[]>(
      this.url + path`?chatId=${chatId}&fromId=${fromId}&type=${type}&pageSize=${pageSize}`,
      true,
    )
  }

  /** One page of a search; an empty text or date filters nothing. */
  static page(
    chatId: string,
    fromId: string,
    searchText: string,
    chatType: string,
    messageType: string,
    current: number,
    dateFrom: string,
    dateTo: string,
    size: number,
  ) {
    const query = path`?chatId=${chatId}&fromId=${fromId}&searchText=${searchText}&chatType=${chatType}&messageType=${messageType}&current=${current}&size=${size}`
    const dates = [dateFrom, dateTo].filter(Boolean).map((date) => path`&dateRange=${date}`)
    return FetchRequest.get<Page<Message>>(`${this.url}/page${query}${dates.join('')}`, true)
  }

  /** How far a user has read, in milliseconds; nothing when they never did. */
  static getReadTime(chatId: string, userId: string) {
    return FetchRequest.get<string | undefined>(this.url + path`/getReadTime?chatId=${chatId}&fromId=${userId}`, true)
  }
}
