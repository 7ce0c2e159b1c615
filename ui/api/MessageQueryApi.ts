import type { ChatType } from '@/enum'
import type { Message, Page } from '@/types'
import { toQuery } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export interface MessageQueryParams {
  /** Empty for everybody in a group. */
  fromId: string
  /** The group, or whom the sender talks to. */
  chatId: string
  chatType: ChatType | ''
  /** From 1. */
  pageNum: number
  pageSize: number
  /** First and last day, "2026-03-02". */
  startDate?: string
  endDate?: string
  messageType?: string
  searchText?: string
}

/** Conversations of others, for administrators. */
export class MessageQueryApi {
  static url = '/tiq/server/message'

  static page({ fromId, chatId, chatType, pageNum, pageSize, ...filters }: MessageQueryParams) {
    const { startDate, endDate, messageType, searchText } = filters
    const values = { fromId, chatId, chatType, pageNum, pageSize }
    const query = toQuery(values, { startDate, endDate, messageType, searchText })
    return FetchRequest.get<Page<Message>>(`${this.url}/page?${query}`, true)
  }
}
