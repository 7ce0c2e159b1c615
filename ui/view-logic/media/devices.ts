import type { Room } from 'livekit-client'

/** The kinds of device as the browser names them, and where a choice of devices lists them. */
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

/** All devices of a kind; none when they can't be listed. */
export async function listDevices(kind: MediaDeviceKind): Promise<MediaDeviceInfo[]> {
  try {
    // The library waits until the user has been asked for the device: before that, devices have no names.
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

/** The devices that the room uses; where it can't tell, or names one that is not there, the first is taken. */
export function resolveActiveDeviceIds(room: Room | undefined, devices: DeviceLists): DeviceIds {
  const inUse = (kind: MediaDeviceKind): string | undefined => {
    const list = devices[DEVICE_KINDS[kind]]
    const used = room?.getActiveDevice(kind)
    return (list.find(({ deviceId }) => deviceId === used) ?? list[0])?.deviceId
  }
  return { videoInput: inUse('videoinput'), audioInput: inUse('audioinput'), audioOutput: inUse('audiooutput') }
}
