import type { Room, Track } from 'livekit-client'
import { defineStore } from 'pinia'
import { computed, reactive, ref, shallowReactive, shallowRef, toRefs } from 'vue'
import type { Conversation } from '@/view-logic/media/Conversation'
import { createDeviceChoice } from '@/view-logic/media/deviceChoice'
import { MEETING_STATUS, type Meeting, type MeetingLeaveReason, type MeetingMessage } from '../types'

/** A remote participant with their media tracks. Replaced on every change, never mutated. */
export interface LiveParticipant {
  readonly userId: string
  readonly name: string
  readonly avatar: string
  readonly hasVideo: boolean
  readonly hasAudio: boolean
  readonly hasScreenAudio: boolean
  readonly videoTrack?: MediaStreamTrack
  /** Shared screen or camera. */
  readonly videoSource?: Track.Source
  readonly audioTrack?: MediaStreamTrack
  readonly screenAudioTrack?: MediaStreamTrack
}

/** What the user has switched on. System audio can be on before a screen is shared: it applies to the next share. */
const NOTHING_ON = {
  isVideoEnabled: false,
  isAudioEnabled: false,
  isScreenShareEnabled: false,
  isScreenAudioEnabled: false,
}

/** Messages have no id: sender, time and text identify them. */
const keyOf = ({ fromId, timestamp, content }: MeetingMessage): string => `${fromId} ${timestamp} ${content}`

/** The current meeting: its record, chat, media room and the state of the media buttons. */
export const useMeetingStore = defineStore('live_kit_store', () => {
  const meetingInfo = shallowRef<Meeting>()
  const messages = shallowRef<readonly MeetingMessage[]>([])
  /** Remote participants by user id, in the order in which they joined. */
  const participants = shallowReactive(new Map<string, LiveParticipant>())
  /** Whether the server allows recording. */
  const showRecord = ref(false)
  const room = shallowRef<Room>()
  /** Set while a meeting is open. */
  const conversation = shallowRef<Conversation>()
  const isConnected = ref(false)
  const isReconnecting = ref(false)
  const switches = reactive({ ...NOTHING_ON })
  /** The video of the user's own tile: the shared screen, else the camera. */
  const ownPicture = shallowRef<MediaStreamTrack>()
  /** Leaves the open meeting. Undefined if none is open. */
  const leaveOpen = shallowRef<(reason: MeetingLeaveReason) => Promise<void>>()
  const { devices, activeDeviceIds, enumerateDevices, setDevice, resetDevices } = createDeviceChoice(room, conversation)

  function resetSwitches(): void {
    Object.assign(switches, NOTHING_ON)
    ownPicture.value = undefined
  }

  const change = (fields: Partial<Meeting>): void => {
    if (meetingInfo.value) meetingInfo.value = { ...meetingInfo.value, ...fields }
  }

  return {
    meetingInfo,
    messages,
    participants,
    showRecord,
    room,
    conversation,
    isConnected,
    isReconnecting,
    ...toRefs(switches),
    ownPicture,
    leaveOpen,
    devices,
    activeDeviceIds,
    enumerateDevices,
    setDevice,
    resetSwitches,
    localIdentity: computed(() => room.value?.localParticipant.identity),

    setMeetingInfo(meeting: Meeting): void {
      meetingInfo.value = meeting
    },
    updateMainScreenUser: (mainScreenUserId: string): void => change({ mainScreenUserId }),
    /** The new host also becomes the presenter if none was chosen. */
    updateMeetingMaster: (masterId: string): void =>
      change({ masterId, mainScreenUserId: meetingInfo.value?.mainScreenUserId || masterId }),
    markMeetingClosed: (): void => change({ status: MEETING_STATUS.COMPLETE, endStatus: '1' }),

    addMessage(message: MeetingMessage): void {
      const isKnown = messages.value.some((known) => keyOf(known) === keyOf(message))
      if (!isKnown) messages.value = [...messages.value, message]
    },
    /** Sets the chat history, and keeps messages that have arrived since it was requested. */
    setMessages(history: readonly MeetingMessage[]): void {
      const all = new Map([...history, ...messages.value].map((message) => [keyOf(message), message]))
      messages.value = [...all.values()].sort((one, other) => one.timestamp - other.timestamp)
    },

    reset(): void {
      meetingInfo.value = undefined
      messages.value = []
      participants.clear()
      showRecord.value = false
      room.value = undefined
      isConnected.value = false
      isReconnecting.value = false
      resetSwitches()
      resetDevices()
    },
  }
})
