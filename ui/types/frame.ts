import type { ChatType } from '@/enum'

/** A WebSocket frame. Plug-ins add further codes. */
export interface SendInfo<T = unknown> {
  code: string
  message?: T
}

/** The first frame of a connection. */
export interface ReadyAuth {
  token: string
  client: string
  /** Id of the installation. */
  uuid: string
}

/** Why the server refused a frame. */
export interface WsMessageError {
  msg?: string
  errorCode?: string
  fullErrorCode?: string
  legacyErrorCode?: string
  /** Code of the refused frame. */
  originalCode?: string
  chatId?: string
  chatType?: ChatType
  messageId?: string
}

export interface ReadReceipt {
  id?: string
  chatId: string
  fromId: string
  chatType: ChatType
  timestamp?: number
}

export interface AckItem {
  userId: string
  messageId: string
}

export interface Ack {
  items: AckItem[]
}

export interface OtherLogin {
  uuid: string
  kickUuid?: string
  newClientName?: string
}

export interface GroupUserUpdatePayload {
  groupId: string
  userId?: string
  type?: string
}

export interface AvatarUpdate {
  chatId: string
  chatType: ChatType
  name?: string
  avatar?: string
}

export interface RemarkUpdate {
  contactType: string
  targetId: string
  remark?: string
}
