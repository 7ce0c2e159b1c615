import type { Room } from 'livekit-client'
import { ref, type ShallowRef, watch } from 'vue'
import type { Conversation } from '@/view-logic/media/Conversation'
import { createDeviceChoice } from '@/view-logic/media/deviceChoice'
import { listDevices } from '@/view-logic/media/devices'
import { bindRoomMediaToggleSync } from './mediaToggles'

/** The microphone, cameras and speakers of the call. */
export function createCallDevices(
  room: ShallowRef<Room | undefined>,
  conversation: ShallowRef<Conversation | undefined>,
) {
  const { change, choose, resetDevices: resetChoice, ...choice } = createDeviceChoice(room, conversation)
  const { activeDeviceIds } = choice
  const isMicrophoneEnabled = ref(true)
  const isCameraEnabled = ref(true)
  /** Incremented when another camera takes over, so that the view attaches the user's video again. */
  const videoDeviceChangeCounter = ref(0)
  let unbind = (): void => {}

  watch(
    () => activeDeviceIds.value.videoInput,
    () => {
      videoDeviceChangeCounter.value += 1
    },
    { flush: 'sync' },
  )

  return {
    ...choice,
    isMicrophoneEnabled,
    isCameraEnabled,
    videoDeviceChangeCounter,

    followToggles(joined: Room): void {
      unbind()
      unbind = bindRoomMediaToggleSync(joined, (toggles) => {
        isMicrophoneEnabled.value = toggles.isMicrophoneEnabled
        isCameraEnabled.value = toggles.isCameraEnabled
      })
    },

    resetDevices(): void {
      unbind()
      resetChoice()
      isMicrophoneEnabled.value = true
      isCameraEnabled.value = true
    },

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
