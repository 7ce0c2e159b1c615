import type { Flag } from './message'

/** The envelope of every JSON response; code 200 is success. */
export interface SaResult<T = unknown> {
  code: number
  msg?: string
  data?: T
}

export interface ApiErrorData {
  errorCode?: string
  fullErrorCode?: string
  legacyErrorCode?: string
  traceId?: string
  aiErrorCode?: string
  kickedByDevice?: string
  [field: string]: unknown
}

export interface Page<T> {
  records: T[]
  total: number
}

export interface ListPage<T> {
  content: T[]
  totalElements: number
}

/** The server's configuration; read only through the resolvers of `config/sysConfig`. */
export interface SysConfig {
  appName?: string
  appLogoUrl?: string
  notificationSoundUrl?: string
  serverVersion?: string
  uploadType?: string
  uploadSize?: number
  passwordRegex?: string
  passwordRegexDesc?: string
  showCloudDisk?: boolean
  showAiChat?: boolean
  showSolitaire?: boolean
  showTiqmail?: boolean
  showFiles?: boolean
  showMap?: boolean
  showDept?: boolean
  showOauth2?: boolean
  showVideo?: boolean
  showMeeting?: boolean
  showMcp?: boolean
  groupNameMinLength?: number
  groupNameMaxLength?: number
  groupAnnouncementMinLength?: number
  groupAnnouncementMaxLength?: number
  solitaireTitleMaxLength?: number
  solitaireContentMaxLength?: number
  meetingChatMaxLength?: number
  messageTextMaxLength?: number
  messageSearchMaxLength?: number
  testMode?: boolean
  testModeVideoDurationLimit?: number
  testModeMeetingDurationLimit?: number
}

export interface Setting {
  userId: string
  canAddFriend: Flag
  addFriendValidate: Flag
  canSendMessage: Flag
  canSoundRemind: Flag
  canVoiceRemind: Flag
  showMobile: Flag
  showEmail: Flag
  canAddFriendLocked?: boolean
  addFriendValidateLocked?: boolean
  canSendMessageLocked?: boolean
  canSoundRemindLocked?: boolean
  showMobileLocked?: boolean
  showEmailLocked?: boolean
}

/** One signed-in device of the user. */
export interface DeviceSession {
  deviceId: string
  clientName?: string
  channel?: string
  loginType?: string
  clientIp?: string
  lastActiveAt?: number
  current?: boolean
}

export interface UploadFileInfo {
  url: string
  fileName: string
  fileExt: string
  fileSize: number
  fileHash: string
  uploaded: boolean
  [field: string]: unknown
}
