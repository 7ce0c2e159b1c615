import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from '@/utils/storage'

const TOKEN_KEY = STORAGE_KEYS.auth.token
export const NEED_CHANGE_PASSWORD_KEY = STORAGE_KEYS.auth.needChangePassword

// Holds the token if the browser storage doesn't work.
let memoryToken = ''

export function resolveToken(): string {
  const own = StorageService.readSession(TOKEN_KEY)
  if (own) {
    memoryToken = own
    StorageService.removeLocal(TOKEN_KEY)
    return own
  }
  // Move the token that older versions shared between windows.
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

/** Aborts at sign-out. Errors of requests with this signal need no message. */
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

/** Remembers that the user must change the password before anything else. */
export function setPendingPasswordChange(required: boolean): void {
  if (required) StorageService.writeLocal(NEED_CHANGE_PASSWORD_KEY, '1')
  else StorageService.removeLocal(NEED_CHANGE_PASSWORD_KEY)
}

export const hasPendingPasswordChange = (): boolean => StorageService.readLocal(NEED_CHANGE_PASSWORD_KEY) === '1'

/** Ignores anything but a boolean. */
export function syncPendingPasswordChangeFromServer(needChangePassword: unknown): void {
  if (typeof needChangePassword === 'boolean') setPendingPasswordChange(needChangePassword)
}
