import type { Flag, User } from '@/types'

/** The frames of this plug-in. */
export const MailSendCode = { MAIL: 'mail' } as const

/** Where a mail lies, or lay before it was thrown away. */
export type MailBox = 'inbox' | 'outbox' | 'drafts'
/** The lists of the mail section, by their routes. */
export type MailListName = MailBox | 'trash' | 'starred'
/** Lists that gather mails from several boxes can show those of one alone. */
export type MailSource = MailBox | 'all'

export interface MailAttachment {
  fileName: string
  /** Its address. */
  filePath: string
  /** Bytes; unknown for a file that has just been uploaded. */
  fileSize?: number
}

export type MailPerson = Pick<User, 'id' | 'name'>

/** A mail as a list row or whole; each answer fills what it is asked for. */
export interface Mail {
  id: string
  subject?: string
  /** HTML. */
  content?: string
  senderId?: string
  senderName?: string
  receiverList?: MailPerson[]
  copyList?: MailPerson[]
  /** The receivers in one text. */
  receiverName?: string
  receivers?: string
  sendTime?: string
  attachments?: MailAttachment[]
  hasAttachment?: Flag
  isRead?: Flag
  isDraft?: Flag
  starred?: Flag
  /** Among starred mails: whose star it is. */
  starSource?: 'inbox' | 'outbox'
  /** Among deleted mails: where they came from. */
  trashSource?: MailBox
  /** Heads the rows that belong together, and has no time of its own. */
  isGroupHeader?: boolean
}

/** What the page of a mail is asked for. The same id in two boxes may be two mails, or one. */
export interface MailPlace {
  id: string
  type?: MailBox
}

/** A mail as its writer puts it together. */
export interface MailForm {
  /** Of the draft that it was opened from. */
  id: string
  subject: string
  /** HTML. */
  content: string
  senderId: string
  receiverIds: string[]
  copyIds: string[]
  attachments: MailAttachment[]
}

/** The mails that one is written from: a draft, or one that is answered or forwarded. A new mail has none. */
export interface ComposeSource {
  id?: string
  reply?: string
  forward?: string
}

/** Whose mail is quoted, and when it was sent. */
export type QuoteMeta = Partial<Record<'sender' | 'receivers' | 'copies' | 'time' | 'subject', string>>

/** What the server pushes for a new mail. */
export interface MailMessage {
  chatId: string
  /** Who sent it. */
  fromId: string
  timestamp: number
}
