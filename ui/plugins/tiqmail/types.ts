import type { Flag, User } from '@/types'

/** Codes of the WebSocket frames. */
export const MailSendCode = { MAIL: 'mail' } as const

/** For a deleted mail, the box that it was deleted from. */
export type MailBox = 'inbox' | 'outbox' | 'drafts'
/** The mail lists, named like their routes. */
export type MailListName = MailBox | 'trash' | 'starred'
/** The filter of the lists that show mails of several boxes. */
export type MailSource = MailBox | 'all'

export interface MailAttachment {
  fileName: string
  /** URL of the file. */
  filePath: string
  /** In bytes; missing for a file that was just uploaded. */
  fileSize?: number
}

export type MailPerson = Pick<User, 'id' | 'name'>

/** A list row or a whole mail: each response fills only the fields that its view needs. */
export interface Mail {
  id: string
  subject?: string
  /** HTML. */
  content?: string
  senderId?: string
  senderName?: string
  receiverList?: MailPerson[]
  copyList?: MailPerson[]
  /** The names of all receivers. */
  receiverName?: string
  receivers?: string
  sendTime?: string
  attachments?: MailAttachment[]
  hasAttachment?: Flag
  isRead?: Flag
  isDraft?: Flag
  starred?: Flag
  /** In the list of starred mails: the box of the mail. */
  starSource?: 'inbox' | 'outbox'
  /** In the trash: the box that the mail was deleted from. */
  trashSource?: MailBox
  /** Heads a group of rows; shown without a time. */
  isGroupHeader?: boolean
}

/** Identifies a mail: two boxes may use the same id for different mails. */
export interface MailPlace {
  id: string
  type?: MailBox
}

/** A mail that is being written, as it is sent to the server. */
export interface MailForm {
  /** Id of the draft; empty for a new mail. */
  id: string
  subject: string
  /** HTML. */
  content: string
  senderId: string
  receiverIds: string[]
  copyIds: string[]
  attachments: MailAttachment[]
}

/** Id of the draft to edit, or of the mail to reply to or forward. All are missing for a new mail. */
export interface ComposeSource {
  id?: string
  reply?: string
  forward?: string
}

/** Header fields of the quoted mail. */
export type QuoteMeta = Partial<Record<'sender' | 'receivers' | 'copies' | 'time' | 'subject', string>>

/** The message of a new-mail frame. */
export interface MailMessage {
  chatId: string
  /** User id of the sender. */
  fromId: string
  timestamp: number
}
