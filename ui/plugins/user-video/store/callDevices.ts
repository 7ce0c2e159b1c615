import type { Room } from 'livekit-client'
import { ref, type ShallowRef, shallowRef } from 'vue'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { createQueue } from '@/utils/answers'
import {
  createDefaultActiveDeviceIds,
  createDefaultDevices,
  DEVICE_KINDS,
  listAllDevices,
  listDevices,
  resolveActiveDeviceIds,
} from '@/view-logic/media/devices'
import { bindRoomMediaToggleSync } from './mediaToggles'

/** Microphone, cameras and speakers of the call in this room. */
export function createCallDevices(room: ShallowRef<Room | undefined>) {
  const devices = shallowRef(createDefaultDevices())
  const activeDeviceIds = shallowRef(createDefaultActiveDeviceIds())
  const isMicrophoneEnabled = ref(true)
  const isCameraEnabled = ref(true)
  /** Changes with the source of the own picture. */
  const videoDeviceChangeCounter = ref(0)
  const inTurn = createQueue()
  let unbind = (): void => {}

  function followToggles(joined: Room): void {
    unbind()
    unbind = bindRoomMediaToggleSync(joined, (toggles) => {
      isMicrophoneEnabled.value = toggles.isMicrophoneEnabled
      isCameraEnabled.value = toggles.isCameraEnabled
    })
  }

  function resetDevices(): void {
    unbind()
    devices.value = createDefaultDevices()
    activeDeviceIds.value = createDefaultActiveDeviceIds()
    isMicrophoneEnabled.value = true
    isCameraEnabled.value = true
  }

  /** One change of the devices after the other; the user hears of one that is refused. */
  const change = (refusal: string, work: (current: Room) => Promise<unknown>): Promise<void> =>
    inTurn(async () => {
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
    if (room.value !== current) return
    activeDeviceIds.value = { ...activeDeviceIds.value, [DEVICE_KINDS[kind]]: deviceId }
    if (kind === 'videoinput') videoDeviceChangeCounter.value += 1
  }

  return {
    devices,
    activeDeviceIds,
    isMicrophoneEnabled,
    isCameraEnabled,
    videoDeviceChangeCounter,
    followToggles,
    resetDevices,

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

    switchCameraDevice: (): Promise<void> =>
      change('plugins.meeting.store.switchDeviceFailed', async (current) => {
        const cameras = (await listDevices('videoinput')).map(({ deviceId }) => deviceId)
        const used = activeDeviceIds.value.videoInput ?? current.getActiveDevice('videoinput') ?? ''
        const next = cameras[(cameras.indexOf(used) + 1) % cameras.length]
        if (next && cameras.length > 1) await choose(current, 'videoinput', next)
      }),

    toggleMicrophone: (): Promise<void> =>
      change('plugins.userVideo.errors.audioPermission', async ({ localParticipant }) => {
        const isOn = !isMicrophoneEnabled.value
        await localParticipant.setMicrophoneEnabled(isOn)
        isMicrophoneEnabled.value = isOn
      }),

    toggleCamera: (): Promise<void> =>
      change('plugins.userVideo.errors.mediaPermission', async ({ localParticipant }) => {
        const isOn = !isCameraEnabled.value
        await localParticipant.setCameraEnabled(isOn)
        isCameraEnabled.value = isOn
        if (isOn) videoDeviceChangeCounter.value += 1
      }),
  }
}
