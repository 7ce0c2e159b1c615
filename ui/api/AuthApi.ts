import { getIp, setIp } from '@/config/serverAddress'
import { StorageService } from '@/utils/storage'
import { FetchRequest, LOGOUT_PATH } from './FetchRequest'
import { fetchWithoutCache } from './fetchWithoutCache'
import { clearToken, endRequests, resolveToken, setToken } from './session'

export const API_ENDPOINTS = { CHECK_LOGIN: '/checkLogin', TOKEN: '/token' } as const
export const DEFAULT_HEADERS = { Accept: 'application/json', 'Content-Type': 'application/json' } as const
export const LOGOUT_REQUEST_TIMEOUT = 5000

export const logout = (): Promise<unknown> => FetchRequest.get(LOGOUT_PATH, true, LOGOUT_REQUEST_TIMEOUT)

/** What happens at every sign-out, in this order. */
interface SignOutSteps {
  /** Ends running work while the connection is still open. Never rejects, and takes a second at most. */
  endWork(): Promise<unknown>
  closeConnection(): void
  /** Functions that empty a store or close a view. */
  resets: readonly (() => void)[]
  /** `reason` is empty if the user signed out. */
  openSignInPage(reason: string): Promise<unknown>
}

let signOutSteps: SignOutSteps | undefined
export const setSignOutSteps = (steps: SignOutSteps): void => {
  signOutSteps = steps
}

let running: { token: string; done: Promise<void> } | undefined

export class AuthApi {
  static resolveToken = resolveToken
  static getToken = resolveToken
  static setToken = setToken
  static clearToken = clearToken
  static setIp = setIp
  static getIp = getIp

  /** Asynchronous for its callers only: the token is always at hand. */
  static async ensureToken(): Promise<string> {
    return resolveToken()
  }

  /** Returns whether the server accepts the token. Rejects without an answer: the token may still be valid. */
  static async isLogin(timeout = 5000): Promise<boolean> {
    const abort = new AbortController()
    const timer = setTimeout(() => abort.abort(), timeout)
    try {
      const response = await fetchWithoutCache(FetchRequest.getHost() + API_ENDPOINTS.CHECK_LOGIN, {
        headers: { ...DEFAULT_HEADERS, 'sa-token': resolveToken() },
        signal: abort.signal,
      })
      const result: { code?: unknown } | null = await response.json()
      if (typeof result?.code !== 'number') throw new Error('Unreadable answer to the sign-in check')
      return result.code === 200
    } finally {
      if (abort.signal.aborted) console.warn('登录状态检查请求超时')
      clearTimeout(timer)
    }
  }

  /**
   * Signs out; calls during a sign-out wait for it. With a `reason` the user didn't ask for it: the sign-in page shows the
   * reason, and the server's response isn't awaited.
   */
  static logout(reason = ''): Promise<void> {
    const token = resolveToken()
    if (running && (!token || token === running.token)) return running.done
    const done = signOut(token, reason).finally(() => {
      if (running?.done === done) running = undefined
    })
    running = { token, done }
    return done
  }

  /** The server rejected the token. Ignored during a sign-out, whose last requests may be rejected. */
  static leaveRefused(reason: string): Promise<void> | undefined {
    return AuthApi.isLeaving() ? undefined : AuthApi.logout(reason)
  }

  static isLeaving(): boolean {
    return running !== undefined && running.token === resolveToken()
  }

  /** Clears all data of the account, without a request and without leaving the page. */
  static resetSessionState(): void {
    if (resolveToken() && !AuthApi.isLeaving()) void signOutSteps?.endWork()
    signOutSteps?.closeConnection()
    clearToken()
    // Code of the ended session may still run: refuse its requests until the next sign-in.
    endRequests()
    for (const reset of signOutSteps?.resets ?? []) {
      try {
        reset()
      } catch (error) {
        console.error('A store could not be emptied:', error)
      }
    }
    StorageService.clearAccountCache()
  }
}

async function signOut(token: string, reason: string): Promise<void> {
  // The user may have signed in again during one of the steps.
  const isOver = (): boolean => !['', token].includes(resolveToken())
  await signOutSteps?.endWork()
  if (isOver()) return
  signOutSteps?.closeConnection()
  endRequests()
  const told = logout().catch((error: unknown) => console.warn('Logout API failed, continuing local cleanup', error))
  if (!reason) await told
  if (isOver()) return
  AuthApi.resetSessionState()
  try {
    await signOutSteps?.openSignInPage(reason)
  } catch (error) {
    console.error('The sign-in page could not be opened:', error)
  }
}
