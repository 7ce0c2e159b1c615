import { getIp, setIp } from '@/config/serverAddress'
import { StorageService } from '@/utils/storage'
import { FetchRequest, LOGOUT_PATH } from './FetchRequest'
import { fetchHere } from './fetchHere'
import { clearToken, resolveToken, setToken } from './session'

export const API_ENDPOINTS = { CHECK_LOGIN: '/checkLogin', TOKEN: '/token' } as const
export const DEFAULT_HEADERS = { Accept: 'application/json', 'Content-Type': 'application/json' } as const
export const LOGOUT_REQUEST_TIMEOUT = 5000

/** Tells the server that the sign-in ends. */
export const logout = (): Promise<unknown> => FetchRequest.get(LOGOUT_PATH, true, LOGOUT_REQUEST_TIMEOUT)

let resets: readonly (() => void)[] = []
/** Names everything that has to be emptied or closed when an account leaves, in this order. */
export const onSessionReset = (all: readonly (() => void)[]): void => {
  resets = all
}

let openSignInPage = (): Promise<unknown> => Promise.resolve()
export const onSignedOut = (open: () => Promise<unknown>): void => {
  openSignInPage = open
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

  /** Whether the server accepts the token; a failure counts as no. */
  static async isLogin(timeout = 5000): Promise<boolean> {
    const abort = new AbortController()
    const timer = setTimeout(() => abort.abort(), timeout)
    try {
      const response = await fetchHere(FetchRequest.getHost() + API_ENDPOINTS.CHECK_LOGIN, {
        headers: { ...DEFAULT_HEADERS, 'sa-token': resolveToken() },
        signal: abort.signal,
      })
      const result: { code?: unknown } | null = await response.json()
      return result?.code === 200
    } catch {
      if (abort.signal.aborted) console.warn('登录状态检查请求超时')
      return false
    } finally {
      clearTimeout(timer)
    }
  }

  /** Ends the sign-in. One sign-out runs at a time: who calls meanwhile waits for it. */
  static logout(): Promise<void> {
    const token = resolveToken()
    if (running && (!token || token === running.token)) return running.done
    const done = signOut(token).finally(() => {
      if (running?.done === done) running = undefined
    })
    running = { token, done }
    return done
  }

  /** Forgets the account without telling the server and without leaving the page. */
  static resetSessionState(): void {
    clearToken()
    for (const reset of resets) {
      try {
        reset()
      } catch (error) {
        console.error('A store could not be emptied:', error)
      }
    }
    StorageService.clearAccountCache()
  }
}

async function signOut(token: string): Promise<void> {
  try {
    await logout()
  } catch (error) {
    console.warn('Logout API failed, continuing local cleanup', error)
  }
  // While the server took its time, somebody may have signed in again.
  const current = resolveToken()
  if (current && current !== token) return
  AuthApi.resetSessionState()
  try {
    await openSignInPage()
  } catch (error) {
    console.error('The sign-in page could not be opened:', error)
  }
}
