import type { ChatType } from '@/enum'
import type { Message, MessageExtend } from './message'

/** What a favourite keeps of its message beside the text, and where that message stood. */
export interface CollectExtend extends MessageExtend {
  sourceMessageId?: string
  chatId?: string
  chatType?: ChatType
}

/** A favourite: a message that was kept, or a note. */
export interface Collect {
  /** Absent until the server has it. */
  id?: string
  /** Who has written the kept message. */
  fromId?: string
  content: string
  messageType: Message['messageType']
  /** Leaves as JSON text; servers answer with either. */
  extend?: string | CollectExtend
  /** When the kept message was sent, in milliseconds. */
  sendTime?: number
  chatId?: string
  sourceMessageId?: string
  createTime?: string
}
