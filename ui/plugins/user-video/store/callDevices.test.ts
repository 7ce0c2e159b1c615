import type { Room } from 'livekit-client'
import { expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { messageError } from '@/constants/toasts'
import { Conversation } from '@/view-logic/media/Conversation'
import { createCallDevices } from './callDevices'

vi.mock('@/constants/toasts')
const cameras = vi.hoisted(() => ({ ids: [] as string[] }))
vi.mock('livekit-client', () => ({
  Room: { getLocalDevices: async () => cameras.ids.map((deviceId) => ({ deviceId })) },
}))

function devicesOf(room: object) {
  const conversation = new Conversation(
    async () => [],
    () => {},
  )
  conversation.take()
  return createCallDevices(shallowRef<Room | undefined>(room as Room), shallowRef(conversation))
}

test.each([
  { ids: ['a'], used: 'a', next: undefined },
  { ids: ['a', 'b', 'c'], used: 'b', next: 'c' },
  { ids: ['a', 'b', 'c'], used: 'c', next: 'a' },
  { ids: ['a', 'b'], used: undefined, next: 'a' },
  { ids: ['a', 'b'], used: 'gone', next: 'a' },
])('switching from camera $used of $ids selects $next', async ({ ids, used, next }) => {
  cameras.ids = ids
  const chosen: string[] = []
  const room = { getActiveDevice: () => used, switchActiveDevice: async (_kind: string, id: string) => chosen.push(id) }
  await devicesOf(room).switchCameraDevice()
  expect(chosen).toEqual(next ? [next] : [])
})

test('a quick double click leaves the microphone unchanged, and a refused switch shows an error', async () => {
  const asked: boolean[] = []
  const localParticipant = { setMicrophoneEnabled: async (isOn: boolean) => asked.push(isOn) }
  const devices = devicesOf({ localParticipant })
  await Promise.all([devices.toggleMicrophone(), devices.toggleMicrophone()])
  expect([asked, devices.isMicrophoneEnabled.value]).toEqual([[false, true], true])

  vi.spyOn(console, 'error').mockReturnValue()
  localParticipant.setMicrophoneEnabled = () => Promise.reject(new Error('in use'))
  await devices.toggleMicrophone()
  expect(devices.isMicrophoneEnabled.value).toBe(true)
  expect(messageError).toHaveBeenCalledOnce()
})

test('turning the camera on again attaches the user’s new video', async () => {
  const devices = devicesOf({ localParticipant: { setCameraEnabled: async () => {} } })
  await devices.toggleCamera()
  expect(devices.videoDeviceChangeCounter.value).toBe(0)
  await devices.toggleCamera()
  expect(devices.videoDeviceChangeCounter.value).toBe(1)
})
