import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from '@/utils/storage'

const TOKEN_KEY = STORAGE_KEYS.auth.token
export const NEED_CHANGE_PASSWORD_KEY = STORAGE_KEYS.auth.needChangePassword

// Carries the sign-in for the life of the page where nothing can be stored.
let memoryToken = ''

export function resolveToken(): string {
  const own = StorageService.readSession(TOKEN_KEY)
  if (own) {
    memoryToken = own
    StorageService.removeLocal(TOKEN_KEY)
    return own
  }
  // Older versions kept the token where every window shared it.
  const shared = StorageService.readLocal(TOKEN_KEY)
  if (shared) setToken(shared)
  return memoryToken
}

export function setToken(token: string): void {
  if (!token) {
    clearToken()
    return
  }
  memoryToken = token
  StorageService.writeSession(TOKEN_KEY, token)
  StorageService.removeLocal(TOKEN_KEY)
}

let work = new AbortController()

/** For requests that end with the sign-in. What they then fail with concerns nobody any more. */
export const signInSignal = (): AbortSignal => work.signal

export function endRequests(): void {
  work.abort()
  work = new AbortController()
}

export function clearToken(): void {
  endRequests()
  memoryToken = ''
  StorageService.removeSession(TOKEN_KEY)
  StorageService.removeLocal(TOKEN_KEY)
}

/** The server demands a new password before anything else. */
export function setPendingPasswordChange(required: boolean): void {
  if (required) StorageService.writeLocal(NEED_CHANGE_PASSWORD_KEY, '1')
  else StorageService.removeLocal(NEED_CHANGE_PASSWORD_KEY)
}

export const hasPendingPasswordChange = (): boolean => StorageService.readLocal(NEED_CHANGE_PASSWORD_KEY) === '1'

/** Only a plain yes or no of the server counts. */
export function syncPendingPasswordChangeFromServer(needChangePassword: unknown): void {
  if (typeof needChangePassword === 'boolean') setPendingPasswordChange(needChangePassword)
}
