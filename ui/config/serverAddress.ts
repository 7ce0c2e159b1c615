import { STORAGE_KEYS } from '@/constants/storageKeys'
import { IpcChannel } from '@/enum'
import { StorageService } from '@/utils/storage'
import { tiqConfig } from './index'

/** In a browser the host of the page, on the desktop the host of the build settings. */
const usualHost = (): string => (import.meta.env.VITE_TYPE === 'WEB' && location.hostname) || tiqConfig.host

/** The host entered on the sign-in page (it may be empty), or the default. */
export const getIp = (): string => StorageService.readLocal(STORAGE_KEYS.auth.ip) ?? usualHost()
export function setIp(host: string): boolean {
  const isStored = StorageService.writeLocal(STORAGE_KEYS.auth.ip, host)
  tellHost()
  return isStored
}

/** Built for each request, so that a new host takes effect at once. */
export const getHttpAddress = (): string => `${tiqConfig.httProtocol}://${getIp()}:${tiqConfig.httPort}`

/** The desktop host trusts this server more than others. It learns of it before the first request. */
const tellHost = (): void => globalThis.desktopBridge?.ipcBridge.send(IpcChannel.SERVER_ADDRESS, getHttpAddress())
tellHost()

/** Completes an address on the organisation's server, whatever its port. Returns undefined for any other. */
export function resolveOnServer(address: string): string | undefined {
  const url = URL.parse(address, getHttpAddress())
  return url?.hostname === URL.parse(getHttpAddress())?.hostname ? url?.href : undefined
}
