import type { ChatType } from '@/enum'
import type { Message, MessageExtend } from './message'

/** The `extend` of the collected message, and the chat it comes from. */
export interface CollectExtend extends MessageExtend {
  sourceMessageId?: string
  chatId?: string
  chatType?: ChatType
}

/** A favourite: a collected message or a note. */
export interface Collect {
  /** Assigned by the server. */
  id?: string
  /** The author of the collected message. */
  fromId?: string
  content: string
  messageType: Message['messageType']
  /** Sent as JSON text; the server returns either form. */
  extend?: string | CollectExtend
  /** When the collected message was sent, in milliseconds. */
  sendTime?: number
  chatId?: string
  sourceMessageId?: string
  createTime?: string
}
