import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from '@/utils/storage'
import { tiqConfig } from './index'

/** The host typed on the sign-in page, also an empty one, else the host of the build. */
export const getIp = (): string => StorageService.readLocal(STORAGE_KEYS.auth.ip) ?? tiqConfig.host
export const setIp = (host: string): void => StorageService.writeLocal(STORAGE_KEYS.auth.ip, host)

/** Built anew each time, so that a new host counts from the next request on. */
export const getHttpAddress = (): string => `${tiqConfig.httProtocol}://${getIp()}:${tiqConfig.httPort}`
