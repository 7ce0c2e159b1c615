import { STORAGE_KEYS } from '@/constants/storageKeys'
import { muteToasts } from '@/constants/toasts'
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
  startRequests()
  memoryToken = token
  StorageService.writeSession(TOKEN_KEY, token)
  StorageService.removeLocal(TOKEN_KEY)
}

let requests = new AbortController()

/** Aborts the requests of the previous session, and allows new ones. */
function startRequests(): void {
  requests.abort()
  requests = new AbortController()
}

/** Aborts at sign-out, and stays aborted until the next sign-in. */
export const signInSignal = (): AbortSignal => requests.signal

/** Aborts all requests of the session, and refuses new ones until the next sign-in. */
export const endRequests = (): void => requests.abort()

/**
 * Rejects if the user has signed out before `work` settles, so that the code after it can't act as the next user. Toasts
 * about that are dropped. Not needed for requests with the token, which do the same.
 */
export async function whileSignedIn<T>(work: Promise<T>): Promise<T> {
  const signIn = signInSignal()
  try {
    const result = await work
    signIn.throwIfAborted()
    return result
  } catch (error) {
    if (signIn.aborted) muteToasts()
    throw error
  }
}

export function clearToken(): void {
  startRequests()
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
