import type { Room } from 'livekit-client'

/** The browser's kinds of device, and the field of each kind in `DeviceLists`. */
export const DEVICE_KINDS = { videoinput: 'videoInput', audioinput: 'audioInput', audiooutput: 'audioOutput' } as const

type DeviceField = (typeof DEVICE_KINDS)[MediaDeviceKind]
export type DeviceLists = Record<DeviceField, MediaDeviceInfo[]>
export type DeviceIds = Record<DeviceField, string | undefined>

export const createDefaultDevices = (): DeviceLists => ({ videoInput: [], audioInput: [], audioOutput: [] })
export const createDefaultActiveDeviceIds = (): DeviceIds => ({
  videoInput: undefined,
  audioInput: undefined,
  audioOutput: undefined,
})

/** All devices of a kind, or an empty list if listing fails. */
export async function listDevices(kind: MediaDeviceKind): Promise<MediaDeviceInfo[]> {
  try {
    // The library first asks for permission: without it, devices have no labels.
    if (kind !== 'audiooutput') return await (await import('livekit-client')).Room.getLocalDevices(kind)
    return (await navigator.mediaDevices.enumerateDevices()).filter((device) => device.kind === kind)
  } catch (error) {
    console.warn(`No list of ${kind}:`, error)
    return []
  }
}

export const listAllDevices = async (): Promise<DeviceLists> => ({
  audioInput: await listDevices('audioinput'),
  videoInput: await listDevices('videoinput'),
  audioOutput: await listDevices('audiooutput'),
})

/** The devices in use. Falls back to the first in the list if the room names none or one that is missing. */
export function resolveActiveDeviceIds(room: Room | undefined, devices: DeviceLists): DeviceIds {
  const inUse = (kind: MediaDeviceKind): string | undefined => {
    const list = devices[DEVICE_KINDS[kind]]
    const used = room?.getActiveDevice(kind)
    return (list.find(({ deviceId }) => deviceId === used) ?? list[0])?.deviceId
  }
  return { videoInput: inUse('videoinput'), audioInput: inUse('audioinput'), audioOutput: inUse('audiooutput') }
}
