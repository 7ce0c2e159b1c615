import type { Room, Track } from 'livekit-client'
import { defineStore } from 'pinia'
import { computed, reactive, ref, shallowReactive, shallowRef, toRefs } from 'vue'
import { createDeviceChoice } from '@/view-logic/media/deviceChoice'
import { MEETING_STATUS, type Meeting, type MeetingLeaveReason, type MeetingMessage } from '../types'

/** Somebody else in the media room, and what is seen and heard of them. Replaced, never changed. */
export interface LiveParticipant {
  readonly userId: string
  readonly name: string
  readonly avatar: string
  readonly hasVideo: boolean
  readonly hasAudio: boolean
  readonly hasScreenAudio: boolean
  readonly videoTrack?: MediaStreamTrack
  /** Tells a shared screen from a camera. */
  readonly videoSource?: Track.Source
  readonly audioTrack?: MediaStreamTrack
  readonly screenAudioTrack?: MediaStreamTrack
}

/** What the user has switched on. System audio may be wanted before there is a screen to share it with. */
const NOTHING_ON = {
  isVideoEnabled: false,
  isAudioEnabled: false,
  isScreenShareEnabled: false,
  isScreenAudioEnabled: false,
}

/** Messages have no id: nobody says the same twice in one moment. */
const keyOf = ({ fromId, timestamp, content }: MeetingMessage): string => `${fromId} ${timestamp} ${content}`

/** The meeting that the user is in: its record, its chat, its media room and what is switched on there. */
export const useMeetingStore = defineStore('live_kit_store', () => {
  const meetingInfo = shallowRef<Meeting>()
  const messages = shallowRef<readonly MeetingMessage[]>([])
  /** Everybody else who is there, by user id, in the order in which they came. */
  const participants = shallowReactive(new Map<string, LiveParticipant>())
  /** Whether the server records. */
  const showRecord = ref(false)
  const room = shallowRef<Room>()
  const isConnected = ref(false)
  const isReconnecting = ref(false)
  const switches = reactive({ ...NOTHING_ON })
  /** What the own tile shows: the camera, or the shared screen. */
  const ownPicture = shallowRef<MediaStreamTrack>()
  /** How the open meeting room leaves its meeting. */
  const leaveOpen = shallowRef<(reason: MeetingLeaveReason) => void>()
  const { devices, activeDeviceIds, enumerateDevices, setDevice, resetDevices } = createDeviceChoice(room)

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
    /** The new host is also seen in a live meeting that has shown nobody in particular. */
    updateMeetingMaster: (masterId: string): void =>
      change({ masterId, mainScreenUserId: meetingInfo.value?.mainScreenUserId || masterId }),
    markMeetingClosed: (): void => change({ status: MEETING_STATUS.COMPLETE, endStatus: '1' }),

    addMessage(message: MeetingMessage): void {
      const isKnown = messages.value.some((known) => keyOf(known) === keyOf(message))
      if (!isKnown) messages.value = [...messages.value, message]
    },
    /** What was said before the user came; more may have come since. */
    addEarlierMessages(earlier: readonly MeetingMessage[]): void {
      const all = new Map([...earlier, ...messages.value].map((message) => [keyOf(message), message]))
      messages.value = [...all.values()].sort((one, other) => one.timestamp - other.timestamp)
    },

    /** Nothing of the meeting is left. */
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
