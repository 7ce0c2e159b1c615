import type { ChatType, MessageType } from '@/enum'

/** "1" for yes, "0" for no. */
export type Flag = '1' | '0'

/** The fields of a message besides its text. Plug-ins add further ones. */
export interface MessageExtend {
  url?: string
  fileName?: string
  fileExt?: string
  fileSize?: number
  fileHash?: string
  uploaded?: boolean
  /** Length of a voice message in seconds. */
  time?: number
  atAll?: boolean
  atUserIds?: string[]
  quoteMessage?: Message
  messageList?: Message[]
  /** Marks the server's notice that the daily limit of the test mode is reached. */
  testModeDailyLimit?: boolean
  [field: string]: unknown
}

export interface Message {
  id: string
  chatId: string
  fromId: string
  chatType: ChatType
  /** A built-in type or one of a plug-in. */
  messageType: MessageType | (string & {})
  content?: string
  /** Milliseconds, set by the server. */
  timestamp?: number
  extend?: MessageExtend
  notification?: boolean
  /** Local: whether the user sent the message. Derived from `fromId`, never sent. */
  mine?: boolean
  /** Local, never sent. */
  localStatus?: 'sending' | 'failed'
}

export interface Chat {
  /** The id of the friend or the group. */
  id: string
  name: string
  avatar: string
  type: ChatType
  unreadCount?: number
  top?: boolean
  lastReadTime?: number
  peerLastReadTime?: number
}

/** The common fields of outgoing messages; on their own they mark a chat as read. */
export type MessageBase = Pick<Message, 'id' | 'chatId' | 'fromId' | 'chatType'>

/** The messages that were unread when the chat was opened. */
export interface UnreadDividerSnapshot {
  messageIds: string[]
  unreadCount: number
  lastReadTime?: number
}
