import { getIp, setIp } from '@/config/serverAddress'
import { StorageService } from '@/utils/storage'
import { FetchRequest, LOGOUT_PATH } from './FetchRequest'
import { fetchWithoutCache } from './fetchWithoutCache'
import { clearToken, endRequests, resolveToken, setToken } from './session'

export const API_ENDPOINTS = { CHECK_LOGIN: '/checkLogin', TOKEN: '/token' } as const
export const DEFAULT_HEADERS = { Accept: 'application/json', 'Content-Type': 'application/json' } as const
export const LOGOUT_REQUEST_TIMEOUT = 5000

/** Tells the server that the sign-in ends. */
export const logout = (): Promise<unknown> => FetchRequest.get(LOGOUT_PATH, true, LOGOUT_REQUEST_TIMEOUT)

/** The stations of every way out of a sign-in, in their order. */
interface SignOutSteps {
  /** What the account has under way ends while its link still stands. Never fails, and never takes long. */
  endWork(): Promise<unknown>
  closeLink(): void
  /** Everything that has to be emptied or closed. */
  resets: readonly (() => void)[]
  /** Without a reason its user wished to go. */
  openSignInPage(reason: string): Promise<unknown>
}

let wayOut: SignOutSteps | undefined
export const setSignOutSteps = (stations: SignOutSteps): void => {
  wayOut = stations
}

let running: { token: string; done: Promise<void> } | undefined

export class AuthApi {
  static resolveToken = resolveToken
  static getToken = resolveToken
  static setToken = setToken
  static clearToken = clearToken
  static setIp = setIp
  static getIp = getIp

  /** The desktop client has nowhere else to look for a token. */
  static async ensureToken(): Promise<string> {
    return resolveToken()
  }

  /** Returns whether the server accepts the token, and rejects without its answer: a slow server has refused nothing. */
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
   * Ends the sign-in. One sign-out runs at a time: who calls meanwhile waits for it. A `reason` is for users who did not
   * ask for it: they read it on the sign-in page, and the server's answer is not waited for.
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

  /** The server has refused the sign-in. Nothing happens when it is ending already: what it still sends may fail. */
  static leaveRefused(reason: string): Promise<void> | undefined {
    return AuthApi.isLeaving() ? undefined : AuthApi.logout(reason)
  }

  static isLeaving(): boolean {
    return running !== undefined && running.token === resolveToken()
  }

  /** Forgets the account at once, without telling the server and without leaving the page. */
  static resetSessionState(): void {
    if (resolveToken() && !AuthApi.isLeaving()) void wayOut?.endWork()
    wayOut?.closeLink()
    clearToken()
    for (const reset of wayOut?.resets ?? []) {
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
  // Each station may take its time, and somebody may have signed in again meanwhile.
  const isOver = (): boolean => !['', token].includes(resolveToken())
  await wayOut?.endWork()
  if (isOver()) return
  wayOut?.closeLink()
  endRequests()
  const told = logout().catch((error: unknown) => console.warn('Logout API failed, continuing local cleanup', error))
  if (!reason) await told
  if (isOver()) return
  AuthApi.resetSessionState()
  try {
    await wayOut?.openSignInPage(reason)
  } catch (error) {
    console.error('The sign-in page could not be opened:', error)
  }
}
