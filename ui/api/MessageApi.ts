import type { ChatType } from '@/enum'
import type { Message, Page } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

/** One page of a conversation; an empty filter filters nothing. */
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

  static page({ searchText = '', messageType = '', dateRange = [], ...search }: MessageSearch) {
    const { chatId, fromId, chatType, current, size } = search
    const query = path`?chatId=${chatId}&fromId=${fromId}&searchText=${searchText}&chatType=${chatType}&messageType=${messageType}&current=${current}&size=${size}`
    const dates = dateRange.filter(Boolean).map((date) => path`&dateRange=${date}`)
    return FetchRequest.get<Page<Message>>(`${this.url}/page${query}${dates.join('')}`, true)
  }

  /** How far a user has read, in milliseconds; nothing when they never did. */
  static getReadTime(chatId: string, userId: string) {
    return FetchRequest.get<string | undefined>(this.url + path`/getReadTime?chatId=${chatId}&fromId=${userId}`, true)
  }
}
