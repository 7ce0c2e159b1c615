import type { ChatType } from '@/enum'
import type { MessageBase, User } from '@/types'

export const MEETING_STATUS = { WAITING: '0', ONGOING: '1', COMPLETE: '2' } as const

/** The frames of a meeting, and the type of the message that invites to it. */
export const SendCodeMeeting = {
  MEETING: 'meeting',
  MEETING_CLOSE: 'meeting:close',
  MEETING_JOIN: 'meeting:join',
  MEETING_LEAVE: 'meeting:leave',
  MEETING_MESSAGE: 'meeting:message',
  MEETING_UPDATE_SCREEN: 'meeting:update:screen',
  MEETING_UPDATE_MASTER: 'meeting:update:master',
} as const

/** A meeting belongs to a group, or to the people that somebody has picked. */
export type MeetingType = 'friend' | 'group'
/** In a live meeting one person is seen and heard by all. */
export type MeetingMode = 'discussion' | 'live'
export type MeetingEndType = '0' | '1' | '2' | '3' | '4' | '5'

export interface Meeting {
  /** Also names the media room and the meeting's chat. */
  id: string
  name: string
  type?: MeetingType
  mode: MeetingMode
  startTime: number
  endTime: number
  /** The host. */
  masterId: string
  /** Whom a live meeting shows; empty means the host. */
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
  /** With whoever creates it. */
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

/** The recording of one participant. */
export interface MeetingRecord extends Recorded {
  filename?: string
  url?: string
  userId: string
  createTime?: number | string
}

/** A recording that runs. */
export interface MeetingRecordTask extends Recorded {
  /** What stops it. */
  egressId: string
}

export interface MeetingConfigResult {
  /** Whether the server records at all. */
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

/** A line of a meeting's chat. It has no id: sender, time and text tell two apart. */
export interface MeetingMessage {
  chatId: string
  chatType: ChatType
  fromId: string
  content: string
  timestamp: number
}

interface MeetingNotice {
  /** The meeting. */
  chatId?: string
  /** Who has caused it. */
  fromId?: string
}

export type MeetingClose = MeetingNotice

export interface MeetingUpdateScreen extends MeetingNotice {
  screenId?: string
}

export interface MeetingUpdateMaster extends MeetingNotice {
  masterId?: string
}

/** Somebody in the list of members. */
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
