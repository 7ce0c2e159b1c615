import type { MessageBase, MessageExtend } from '@/types'

/** The frames of a call. Nobody says yes: the caller learns of it when the other side comes into the media room. */
export const VideoSendCode = { CALL: 'video-call', CLOSE: 'video-close', BUSY: 'video-busy' } as const

/** How often a caller rings. */
export const RING_INTERVAL_MS = 1000

export const VideoCallMessageType = { REQUEST: 'request', RESPONSE: 'response' } as const
export type VideoCallMessageType = (typeof VideoCallMessageType)[keyof typeof VideoCallMessageType]

export const VideoCallStatus = { WAITING: 'waiting', CALLING: 'calling', BUSY: 'busy', ENDED: 'ended' } as const
export type VideoCallStatus = (typeof VideoCallStatus)[keyof typeof VideoCallStatus]

/** One ring. */
export interface VideoCall extends MessageBase {
  showVideo: boolean
  messageType: VideoCallMessageType
  /** The same for all rings of a call. */
  roomId: string
}

/** The sender has hung up. */
export interface VideoClose extends MessageBase {
  /** The call that ends; older clients leave it out. */
  roomId?: string
}

/** The sender is in another call. */
export interface VideoBusy extends MessageBase {
  roomId: string
}

/** What the card in the chat tells of a call. */
export interface VideoCallResult extends MessageExtend {
  /** Whether the two were connected. */
  result: boolean
  video: boolean
  /** Milliseconds. */
  duration: number
}
