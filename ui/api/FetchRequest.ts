import { getHttpAddress } from '@/config/serverAddress'
import { messageInfo } from '@/constants/toasts'
import { hookTranslate, resolveLocale } from '@/locales'
import { ensureLocaleStore, getDefaultLocale, type Locale } from '@/store/localeStore'
import type { SaResult } from '@/types'
import { isRefused } from '@/utils/path'
import { deepNormalizeSnowflakeIds } from '@/utils/snowflake'
import { fetchHere } from './fetchHere'
import { resolveToken } from './session'
import { createTraceId, isAuthCredentialError, parseApiError, readApiErrorData, TiqApiError } from './TiqApiError'

export const DEFAULT_TIMEOUT = 10_000
export const LOGOUT_PATH = '/logout'

let endSession = (): Promise<void> => Promise.resolve()
/** Ends the sign-in whose token the server refused; calls during a running sign-out get that one's promise. */
export const onSessionRefused = (end: () => Promise<void>): void => {
  endSession = end
}

export function resolveAcceptLanguage(): Locale {
  try {
    return resolveLocale(ensureLocaleStore().locale)
  } catch (error) {
    console.warn('Failed to resolve locale preference, fallback to default', error)
    return getDefaultLocale()
  }
}

/** Name of the device whose sign-in ended this session. */
export function resolveKickedByDevice(data: unknown): string {
  const device = readApiErrorData(data)?.kickedByDevice
  return typeof device === 'string' ? device.trim() : ''
}

class HttpClient {
  /** The sign-out that the user has been told about: many requests can fail at its start. */
  private explained?: Promise<void>

  getHost(): string {
    return getHttpAddress()
  }

  get<T = unknown>(path: string, isNeedToken = false, timeout = DEFAULT_TIMEOUT): Promise<T> {
    return this.request<T>(path, undefined, 'GET', isNeedToken, timeout)
  }
  post<T = unknown>(path: string, params: string, isNeedToken = false, timeout = DEFAULT_TIMEOUT): Promise<T> {
    return this.request<T>(path, params, 'POST', isNeedToken, timeout)
  }
  put<T = unknown>(path: string, params: string, isNeedToken = false, timeout = DEFAULT_TIMEOUT): Promise<T> {
    return this.request<T>(path, params, 'PUT', isNeedToken, timeout)
  }
  del<T = unknown>(path: string, params: string, isNeedToken = false, timeout = DEFAULT_TIMEOUT): Promise<T> {
    return this.request<T>(path, params, 'DELETE', isNeedToken, timeout)
  }
  patch<T = unknown>(path: string, params: string, isNeedToken = false, timeout = DEFAULT_TIMEOUT): Promise<T> {
    return this.request<T>(path, params, 'PATCH', isNeedToken, timeout)
  }

  async request<T = unknown>(
    path: string,
    params: string | undefined,
    method: string,
    isNeedToken = false,
    timeout = DEFAULT_TIMEOUT,
  ): Promise<T> {
    if (isRefused(path)) throw new Error(hookTranslate('network.errors.requestFailed'))
    const token = isNeedToken ? resolveToken() : ''
    const response = await this.send(
      path,
      {
        method,
        headers: {
          Accept: 'application/json',
          'Content-Type': 'application/json',
          'Accept-Language': resolveAcceptLanguage(),
          'X-Trace-Id': createTraceId(),
          ...(token && { 'sa-token': token }),
        },
        body: method === 'GET' ? undefined : params,
      },
      timeout,
    )
    // A refused sign-out must not start another one.
    return this.check<T>(response, path === LOGOUT_PATH ? '' : token)
  }

  /** The body of a chat file. */
  upload(file: File, fileHash: string): Promise<unknown> {
    return this.postForm('/tiq/upload', { file }, { 'file-hash': fileHash, 'Accept-Language': resolveAcceptLanguage() })
  }

  /** Files travel as a form; how long they take is up to the line. */
  async postForm<T>(path: string, fields: Record<string, string | File>, headers?: Record<string, string>): Promise<T> {
    const token = resolveToken()
    const body = new FormData()
    for (const [name, value] of Object.entries(fields)) body.append(name, value)
    const response = await this.send(path, { method: 'POST', headers: { 'sa-token': token, ...headers }, body })
    return this.check<T>(response, token)
  }

  /** The time-out covers the wait for the answer's head only: a slow body is not cut off. */
  private async send(path: string, init: RequestInit, timeout?: number): Promise<Response> {
    const abort = new AbortController()
    const timer = timeout && setTimeout(() => abort.abort(), timeout)
    try {
      return await fetchHere(this.getHost() + path, { ...init, signal: abort.signal })
    } catch (cause) {
      console.error(`${init.method} ${path} failed:`, cause)
      const reason = abort.signal.aborted ? 'timeout' : 'unreachable'
      throw new Error(hookTranslate(`network.errors.${reason}`), { cause })
    } finally {
      clearTimeout(timer)
    }
  }

  /** Unwraps an answer; `token` is the one that the request was sent with. */
  async check<T = unknown>(response: Response, token = ''): Promise<T> {
    if (response.status !== 200) {
      const status = hookTranslate('network.errors.status', { status: response.status })
      throw new Error(`${status}: ${hookTranslate('network.errors.requestFailed')}`)
    }
    const result = await readResult<T>(response)
    if (result.code === 401 && !isAuthCredentialError(readApiErrorData(result.data))) {
      throw await this.refuseSession(token, resolveKickedByDevice(result.data))
    }
    const error = parseApiError(result)
    if (error) throw error
    return result.data as T
  }

  /** Only the sign-in that the request belonged to may end: the answer can be late, and the next user signed in. */
  private async refuseSession(token: string, kickedByDevice: string): Promise<TiqApiError> {
    const text = kickedByDevice
      ? hookTranslate('network.websocket.otherLoginOnDevice', { device: kickedByDevice })
      : hookTranslate('network.errors.tokenExpired')
    if (token && token === resolveToken()) {
      const end = endSession()
      const isNews = kickedByDevice !== '' && this.explained !== end
      if (isNews) this.explained = end
      await end
      if (isNews) messageInfo(text)
    }
    return new TiqApiError(text, 401, { errorCode: 'UNAUTHORIZED', ...(kickedByDevice && { kickedByDevice }) })
  }
}

async function readResult<T>(response: Response): Promise<SaResult<T>> {
  const result: SaResult<T> | null = await response.json().catch((error: unknown) => {
    console.error('Unreadable answer:', error)
    return null
  })
  if (typeof result?.code !== 'number') throw new Error(hookTranslate('network.errors.requestFailed'))
  return deepNormalizeSnowflakeIds(result)
}

export const FetchRequest = new HttpClient()
