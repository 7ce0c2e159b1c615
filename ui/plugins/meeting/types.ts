import type { ChatType } from '@/enum'
import type { MessageBase, User } from '@/types'

export const MEETING_STATUS = { WAITING: '0', ONGOING: '1', COMPLETE: '2' } as const

/** The frame codes of meetings, and the message type of invitation cards. */
export const SendCodeMeeting = {
  MEETING: 'meeting',
  MEETING_CLOSE: 'meeting:close',
  MEETING_JOIN: 'meeting:join',
  MEETING_LEAVE: 'meeting:leave',
  MEETING_MESSAGE: 'meeting:message',
  MEETING_UPDATE_SCREEN: 'meeting:update:screen',
  MEETING_UPDATE_MASTER: 'meeting:update:master',
} as const

/** Whether the meeting was created for a group or for chosen people. */
export type MeetingType = 'friend' | 'group'
/** In a live meeting only the presenter is seen and heard. */
export type MeetingMode = 'discussion' | 'live'
export type MeetingEndType = '0' | '1' | '2' | '3' | '4' | '5'

export interface Meeting {
  /** Also the id of the media room and of the meeting's chat. */
  id: string
  name: string
  type?: MeetingType
  mode: MeetingMode
  startTime: number
  endTime: number
  /** User id of the host. */
  masterId: string
  /** User id of the presenter of a live meeting. Empty means the host. */
  mainScreenUserId?: string
  status: string
  endStatus?: string
  endType?: string
  userIds?: string[]
  userList?: User[]
}

export interface MeetingCreateParam {
  name: string
  type: MeetingType
  mode: MeetingMode
  startTime: number
  endTime: number
  /** Including the creator. */
  userIds: string[]
}

export interface MeetingSearchParams {
  myCreate?: boolean
  endStatus?: string
  timeRange?: string
  /** Counted from 1. */
  pageNum?: number
  pageSize?: number
}

interface Recorded {
  recordId: string
  startTime?: number
  endTime?: number
  /** Milliseconds. */
  duration?: number
  /** Bytes. */
  size?: number
}

/** A finished recording of one participant. */
export interface MeetingRecord extends Recorded {
  filename?: string
  url?: string
  userId: string
  createTime?: number | string
}

/** A running recording. */
export interface MeetingRecordTask extends Recorded {
  /** The recording job, needed to stop it. */
  egressId: string
}

export interface MeetingConfigResult {
  /** Whether the server allows recording. */
  showRecord: boolean
  liveKitServerUrl: string
}

export interface MeetingJoin extends MessageBase {
  timestamp: number
}

export type MeetingLeaveReason = 'leave' | 'host-temp-leave' | 'host-end' | 'meeting-closed' | 'beforeunload'

export interface MeetingLeave extends MeetingJoin {
  reason: MeetingLeaveReason
}

/** A message of the meeting chat. It has no id: sender, time and text identify it. */
export interface MeetingMessage {
  chatId: string
  chatType: ChatType
  fromId: string
  content: string
  timestamp: number
}

interface MeetingNotice {
  /** Id of the meeting. */
  chatId?: string
  /** The user who caused the event. */
  fromId?: string
}

export type MeetingClose = MeetingNotice

export interface MeetingUpdateScreen extends MeetingNotice {
  screenId?: string
}

export interface MeetingUpdateMaster extends MeetingNotice {
  masterId?: string
}

/** A row of the member list. */
export interface MeetingMemberRow {
  userId: string
  name: string
  avatar: string
  isLocal: boolean
  isHost: boolean
  hasAudio: boolean
  hasScreenAudio: boolean
  hasVideo: boolean
}
