import type { RemoteTrack, Track } from 'livekit-client'
import { defineStore } from 'pinia'
import { ref, shallowReactive, shallowRef } from 'vue'
import { MEETING_STATUS, type Meeting, type MeetingMessage } from '../types'

/** Somebody else in the media room, and what is seen and heard of them. Replaced, never changed. */
export interface LiveParticipant {
  readonly userId: string
  readonly name: string
  readonly avatar: string
  readonly hasVideo: boolean
  readonly hasAudio: boolean
  readonly hasScreenAudio: boolean
  readonly videoTrack?: RemoteTrack
  /** Tells a shared screen from a camera. */
  readonly videoSource?: Track.Source
  readonly audioTrack?: RemoteTrack
  readonly screenAudioTrack?: RemoteTrack
}

const isSame = (one: MeetingMessage, other: MeetingMessage): boolean =>
  one.fromId === other.fromId && one.timestamp === other.timestamp && one.content === other.content

/** The meeting that the user is in: its record, its chat, its media room and what is switched on there. */
export const useMeetingStore = defineStore('live_kit_store', () => {
  const meetingInfo = shallowRef<Meeting>()
  const messages = shallowRef<readonly MeetingMessage[]>([])
  const participants = shallowReactive(new Map<string, LiveParticipant>())
  const isConnected = ref(false)

  const change = (fields: Partial<Meeting>): void => {
    if (meetingInfo.value) meetingInfo.value = { ...meetingInfo.value, ...fields }
  }

  return {
    meetingInfo,
    messages,
    participants,
    isConnected,

    setMeetingInfo(meeting: Meeting): void {
      meetingInfo.value = meeting
    },
    updateMainScreenUser: (mainScreenUserId: string): void => change({ mainScreenUserId }),
    /** The new host is also seen in a live meeting that has shown nobody in particular. */
    updateMeetingMaster: (masterId: string): void =>
      change({ masterId, mainScreenUserId: meetingInfo.value?.mainScreenUserId || masterId }),
    markMeetingClosed: (): void => change({ status: MEETING_STATUS.COMPLETE, endStatus: '1' }),

    addMessage(message: MeetingMessage): void {
      if (!messages.value.some((known) => isSame(known, message))) messages.value = [...messages.value, message]
    },
    setMessages(list: readonly MeetingMessage[]): void {
      messages.value = list
    },
    clearMessages(): void {
      messages.value = []
    },
  }
})
