export { IpcChannel } from '../../bridge/channels'

export const ChatType = { FRIEND: 'friend', GROUP: 'group' } as const
export type ChatType = (typeof ChatType)[keyof typeof ChatType]

/** The tabs of the user picker. */
export const UserChooseType = { CHAT: 'chat', FRIEND: 'friend', GROUP: 'group', DEPT: 'dept' } as const
export type UserChooseType = (typeof UserChooseType)[keyof typeof UserChooseType]

export const MessageType = {
  EVENT: 'event',
  TEXT: 'text',
  IMAGE: 'image',
  FILE: 'file',
  VOICE: 'voice',
  BACK: 'back',
  VIDEO: 'video',
  FORWARD: 'forward',
  LOCATION: 'location',
} as const
export type MessageType = (typeof MessageType)[keyof typeof MessageType]

export const SendCode = {
  READY: 'ready',
  LOCALE_UPDATE: 'locale-update',
  MESSAGE: 'message',
  BACK: 'back',
  ACK: 'ack',
  READ: 'read',
  OTHER_LOGIN: 'other-login',
  FRIEND_REQUEST: 'friend-request',
  GROUP_REQUEST: 'group-request',
  GROUP_USER_UPDATE: 'group-user-update',
  GROUP_AVATAR_UPDATE: 'group-avatar-update',
  USER_PROFILE_UPDATE: 'user-profile-update',
  CONTACT_REMARK_UPDATE: 'contact-remark-update',
  SEND_ERROR: 'send-error',
  WS_ERROR: 'ws-error',
} as const
export type SendCode = (typeof SendCode)[keyof typeof SendCode]

/** The server's values for yes and no. */
export const DictUtils = { YES: '1', NO: '0' } as const

export const McpClientStatus = { DISABLED: '0', ENABLED: '1' } as const
export type McpClientStatus = (typeof McpClientStatus)[keyof typeof McpClientStatus]
