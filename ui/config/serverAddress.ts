import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from '@/utils/storage'
import { tiqConfig } from './index'

/** A page that comes from a server belongs to it; the desktop's pages come from a folder. */
const usualHost = (): string => (import.meta.env.VITE_TYPE === 'WEB' && location.hostname) || tiqConfig.host

/** The host typed on the sign-in page, also an empty one, else the one that the client came with. */
export const getIp = (): string => StorageService.readLocal(STORAGE_KEYS.auth.ip) ?? usualHost()
export const setIp = (host: string): void => StorageService.writeLocal(STORAGE_KEYS.auth.ip, host)

/** Built anew each time, so that a new host counts from the next request on. */
export const getHttpAddress = (): string => `${tiqConfig.httProtocol}://${getIp()}:${tiqConfig.httPort}`
