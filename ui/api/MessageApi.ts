import type { ChatType } from '@/enum'
import type { Message, Page } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

/** One page of a chat's history; empty filters are ignored. */
export interface MessageSearch {
  chatId: string
  fromId: string
  chatType: ChatType
  /** From 1. */
  current: number
  size: number
  searchText?: string
  messageType?: string
  /** First and last day, "2026-03-02". */
  dateRange?: readonly string[]
}

/** The message history on the server. */
export class MessageApi {
  static url = '/tiq/sdk/message/query'

  /** The latest messages of a chat. */
  static list(chatId: string, fromId: string, type: string, pageSize: number) {
    return FetchRequest.get<Message[]>(
      this.url + path`?chatId=${chatId}&fromId=${fromId}&type=${type}&pageSize=${pageSize}`,
      true,
    )
  }

  static page({ searchText = '', messageType = '', dateRange = [], ...search }: MessageSearch) {
    const { chatId, fromId, chatType, current, size } = search
    const query = path`?chatId=${chatId}&fromId=${fromId}&searchText=${searchText}&chatType=${chatType}&messageType=${messageType}&current=${current}&size=${size}`
    const dates = dateRange.filter(Boolean).map((date) => path`&dateRange=${date}`)
    return FetchRequest.get<Page<Message>>(`${this.url}/page${query}${dates.join('')}`, true)
  }

  /** The time up to which a user has read the chat, in milliseconds; undefined if never. */
  static getReadTime(chatId: string, userId: string) {
    return FetchRequest.get<string | undefined>(this.url + path`/getReadTime?chatId=${chatId}&fromId=${userId}`, true)
  }
}
