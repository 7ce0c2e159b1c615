import type { MessageBase, MessageExtend } from '@/types'

/** The frame codes of calls. There is none for accepting: the callee joins the media room instead. */
export const VideoSendCode = { CALL: 'video-call', CLOSE: 'video-close', BUSY: 'video-busy' } as const

/** A caller rings until the callee answers or hangs up. */
export const RING_INTERVAL_MS = 1000

export const VideoCallMessageType = { REQUEST: 'request', RESPONSE: 'response' } as const
export type VideoCallMessageType = (typeof VideoCallMessageType)[keyof typeof VideoCallMessageType]

export const VideoCallStatus = { WAITING: 'waiting', CALLING: 'calling', BUSY: 'busy', ENDED: 'ended' } as const
export type VideoCallStatus = (typeof VideoCallStatus)[keyof typeof VideoCallStatus]

/** A ring of the caller. */
export interface VideoCall extends MessageBase {
  showVideo: boolean
  messageType: VideoCallMessageType
  /** The media room of the call, the same in all of its rings. */
  roomId: string
}

/** Sent by a user who hangs up. */
export interface VideoClose extends MessageBase {
  /** The media room of the ended call. Older clients omit it. */
  roomId?: string
}

/** Sent by a user who is in another call. */
export interface VideoBusy extends MessageBase {
  roomId: string
}

/** The content of the result card in the chat. */
export interface VideoCallResult extends MessageExtend {
  /** Whether the call was connected. */
  result: boolean
  video: boolean
  /** Milliseconds. */
  duration: number
}
