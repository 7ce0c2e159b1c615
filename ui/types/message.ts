import type { ChatType, MessageType } from '@/enum'

/** Wire texts for yes and no. */
export type Flag = '1' | '0'

/** What a message carries beside its text; plug-ins add fields of their own. */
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
  /** The text is the server's warning that a test organisation has used up its day. */
  testModeDailyLimit?: boolean
  [field: string]: unknown
}

export interface Message {
  id: string
  chatId: string
  fromId: string
  chatType: ChatType
  /** A built-in type, or one that a plug-in brings. */
  messageType: MessageType | (string & {})
  content?: string
  /** Milliseconds; absent until the server has stamped the message. */
  timestamp?: number
  extend?: MessageExtend
  notification?: boolean
  /** Derived from `fromId` here; never leaves the client. */
  mine?: boolean
  /** Only here; never leaves the client. */
  localStatus?: 'sending' | 'failed'
}

export interface Chat {
  /** The peer of a friend chat, the group of a group chat. */
  id: string
  name: string
  avatar: string
  type: ChatType
  unreadCount?: number
  top?: boolean
  lastReadTime?: number
  peerLastReadTime?: number
}

/** The read mark of one side of a chat, and the head of every outgoing message. */
export type MessageBase = Pick<Message, 'id' | 'chatId' | 'fromId' | 'chatType'>

/** What was unread in a chat at the moment it was opened. */
export interface UnreadDividerSnapshot {
  messageIds: string[]
  unreadCount: number
  lastReadTime?: number
}
