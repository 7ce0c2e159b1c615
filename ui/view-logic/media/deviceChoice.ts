import type { Room, RoomEvent } from 'livekit-client'
import { type ShallowRef, shallowRef, watch } from 'vue'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import type { Conversation } from './Conversation'
import {
  createDefaultActiveDeviceIds,
  createDefaultDevices,
  DEVICE_KINDS,
  listAllDevices,
  resolveActiveDeviceIds,
} from './devices'

// Loaded at startup: import only types from the media library, which is large.
const ACTIVE_DEVICE_CHANGED = 'activeDeviceChanged' as RoomEvent.ActiveDeviceChanged

/** The available microphones, cameras and speakers, and those that the media room of the conversation uses. */
export function createDeviceChoice(
  room: ShallowRef<Room | undefined>,
  conversation: ShallowRef<Conversation | undefined>,
) {
  const devices = shallowRef(createDefaultDevices())
  const activeDeviceIds = shallowRef(createDefaultActiveDeviceIds())

  function applyActiveDeviceId(current: Room, kind: MediaDeviceKind, deviceId: string): void {
    if (room.value === current) activeDeviceIds.value = { ...activeDeviceIds.value, [DEVICE_KINDS[kind]]: deviceId }
  }

  // The library switches to other speakers if those in use are unplugged: the video elements must follow.
  watch(
    room,
    (joined) => joined?.on(ACTIVE_DEVICE_CHANGED, (kind, deviceId) => applyActiveDeviceId(joined, kind, deviceId)),
    { flush: 'sync' },
  )

  /** Shows the text `refusal` if a change of devices fails. */
  const change = async (refusal: string, work: (current: Room) => Promise<unknown>): Promise<void> =>
    conversation.value?.use(async () => {
      const current = room.value
      try {
        if (current) await work(current)
      } catch (error) {
        console.error('Device not switched:', error)
        if (room.value === current) messageError(hookTranslate(refusal))
      }
    })

  async function choose(current: Room, kind: MediaDeviceKind, deviceId: string): Promise<void> {
    await current.switchActiveDevice(kind, deviceId)
    applyActiveDeviceId(current, kind, deviceId)
  }

  return {
    devices,
    activeDeviceIds,
    change,
    choose,

    resetDevices(): void {
      devices.value = createDefaultDevices()
      activeDeviceIds.value = createDefaultActiveDeviceIds()
    },

    async enumerateDevices(): Promise<void> {
      const current = room.value
      const found = await listAllDevices()
      if (room.value !== current) return
      const { videoInput, audioInput, audioOutput } = activeDeviceIds.value
      const inUse = resolveActiveDeviceIds(current, found)
      devices.value = found
      activeDeviceIds.value = {
        videoInput: videoInput ?? inUse.videoInput,
        audioInput: audioInput ?? inUse.audioInput,
        audioOutput: audioOutput ?? inUse.audioOutput,
      }
    },

    setDevice: (kind: MediaDeviceKind, deviceId: string): Promise<void> =>
      change('plugins.meeting.store.switchDeviceFailed', (current) => choose(current, kind, deviceId)),
  }
}
