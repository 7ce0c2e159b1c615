import type { ChatType } from '@/enum'
import type { Message, Page } from '@/types'
import { toQuery } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export interface MessageQueryParams {
  /** Empty for all senders of a group. */
  fromId: string
  /** The id of the group or of the receiver. */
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

/** Searches the chats of all users, for administrators. */
export class MessageQueryApi {
  static url = '/tiq/server/message'

  static page({ fromId, chatId, chatType, pageNum, pageSize, ...filters }: MessageQueryParams) {
    const { startDate, endDate, messageType, searchText } = filters
    const values = { fromId, chatId, chatType, pageNum, pageSize }
    const query = toQuery(values, { startDate, endDate, messageType, searchText })
    return FetchRequest.get<Page<Message>>(`${this.url}/page?${query}`, true)
  }
}
