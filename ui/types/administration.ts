import type { ChatType } from '@/enum'

/** When something was recorded: milliseconds, or a text with date and time. */
export type RecordedTime = number | string

export interface LoginLog {
  username: string
  /** 0 when it went well. */
  status: number
  errorMsg?: string
  costTime?: number
  operType?: number
  operTime?: RecordedTime
}

/** Something that was done on the server. */
export interface OperLog {
  title: string
  operUserId: string
  operUrl?: string
  requestMethod?: string
  businessType?: number
  operParam?: string
  jsonResult?: string
  /** 0 when it went well. */
  status: number
  operTime?: RecordedTime
  errorMsg?: string
}

export interface SensitiveWordItem {
  id: string
  word: string
}

/** A message in which the server has found listed words. */
export interface SensitiveWordHit {
  /** Whoever wrote it. */
  nickname: string
  chatName: string
  chatType: ChatType
  /** The group, or whom the chat was with; unknown for some old hits. */
  chatId?: string
  hitWords?: string[]
  originalContent: string
  hitTime?: RecordedTime
}
