import type { ChatType } from '@/enum'

/** Milliseconds, or a text with date and time. */
export type RecordedTime = number | string

export interface LoginLog {
  username: string
  /** 0 for success. */
  status: number
  errorMsg?: string
  costTime?: number
  operType?: number
  operTime?: RecordedTime
}

/** An entry of the operation log. */
export interface OperLog {
  title: string
  operUserId: string
  operUrl?: string
  requestMethod?: string
  businessType?: number
  operParam?: string
  jsonResult?: string
  /** 0 for success. */
  status: number
  operTime?: RecordedTime
  errorMsg?: string
}

export interface SensitiveWordItem {
  id: string
  word: string
}

/** A message that contains sensitive words. */
export interface SensitiveWordHit {
  /** The author of the message. */
  nickname: string
  chatName: string
  chatType: ChatType
  /** The id of the group or the other user; missing in some old hits. */
  chatId?: string
  hitWords?: string[]
  originalContent: string
  hitTime?: RecordedTime
}
