import { hasText, hookTranslate } from '@/locales'
import type { ApiErrorData, SaResult } from '@/types'

type Translate = (key: string) => string
type TextExists = (key: string) => boolean

/** Error codes for a group that the user can't or can no longer access. */
export const GROUP_ACCESS_DENIED_CODES = [
  'GROUP_MEMBER_NOT_FOUND',
  'NOT_GROUP_MEMBER',
  'MSG_NOT_GROUP_MEMBER',
  'GROUP_NOT_FOUND',
  'MSG_GROUP_NOT_FOUND',
] as const

/** Error codes for wrong credentials; such a response never ends a session. */
export const AUTH_CREDENTIAL_ERROR_CODES = ['INVALID_CREDENTIALS', 'BRIDGE_INVALID_CREDENTIALS'] as const

const INTERNAL_ERROR_CODES = ['COMMON_INTERNAL_ERROR', 'INTERNAL_ERROR'] as const
const DEFAULT_KEY = 'errors.api.default'

const text = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined)
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A response with an error code. */
export class TiqApiError extends Error {
  override readonly name = 'TiqApiError'
  readonly msg: string
  readonly errorCode?: string
  readonly fullErrorCode?: string
  readonly legacyErrorCode?: string
  readonly traceId?: string

  constructor(
    message: string,
    readonly code: number,
    readonly data?: ApiErrorData,
  ) {
    super(message)
    this.msg = message
    this.errorCode = text(data?.errorCode)
    this.fullErrorCode = text(data?.fullErrorCode)
    this.legacyErrorCode = text(data?.legacyErrorCode)
    this.traceId = text(data?.traceId)
  }

  get stableErrorCode(): string {
    return resolveStableErrorCode(this.data)
  }
}

export const resolveStableErrorCode = (data?: ApiErrorData): string =>
  (text(data?.fullErrorCode) ?? text(data?.errorCode) ?? text(data?.legacyErrorCode) ?? '').trim()

export const collectErrorCodeCandidates = (data?: ApiErrorData): string[] => [
  ...new Set([resolveStableErrorCode(data), (text(data?.errorCode) ?? '').trim()].filter(Boolean)),
]

/** Returns true if either form of the error code, full or short, is among `codes`. */
export const isErrorCode = (data: ApiErrorData | undefined, ...codes: readonly string[]): boolean =>
  collectErrorCodeCandidates(data).some((code) => codes.includes(code))

export const readApiErrorData = (value: unknown): ApiErrorData | undefined => (isRecord(value) ? value : undefined)

const toApiError = (result: Partial<SaResult>, code: number): TiqApiError =>
  new TiqApiError((text(result.msg) ?? '').trim(), code, readApiErrorData(result.data))

export const parseApiError = (result: SaResult): TiqApiError | undefined =>
  result.code === 200 ? undefined : toApiError(result, result.code)

export const isTiqApiError = (value: unknown): value is TiqApiError => value instanceof TiqApiError

const ENGINE_ERRORS = [TypeError, RangeError, SyntaxError, ReferenceError, URIError, DOMException]

/** Returns true for errors of the JavaScript engine, such as a TypeError: their messages are not for users. */
export const isFromEngine = (error: unknown): boolean => ENGINE_ERRORS.some((kind) => error instanceof kind)

/** Returns the API error for a caught value, which may also be a raw response. */
export function extractApiError(value: unknown): TiqApiError | undefined {
  if (isTiqApiError(value)) return value
  return isRecord(value) && !isFromEngine(value) && typeof value.code === 'number'
    ? parseApiError({ ...value, code: value.code })
    : undefined
}

export const isGroupAccessDeniedError = (value: unknown): boolean =>
  isErrorCode(extractApiError(value)?.data, ...GROUP_ACCESS_DENIED_CODES)

/** The record is gone, for example deleted on another device. */
export const isNotFoundError = (value: unknown): boolean =>
  isErrorCode(extractApiError(value)?.data, 'NOT_FOUND', 'COMMON_NOT_FOUND')

export const isAuthCredentialError = (data?: ApiErrorData): boolean => isErrorCode(data, ...AUTH_CREDENTIAL_ERROR_CODES)

export function translateByErrorCode(error: TiqApiError, t: Translate, te: TextExists): string | undefined {
  const key = collectErrorCodeCandidates(error.data)
    .map((code) => `errors.api.${code}`)
    .find((candidate) => te(candidate))
  return key && t(key)
}

export function resolveApiErrorMessage(
  error: unknown,
  t: Translate,
  te: TextExists,
  fallbackKey: string = DEFAULT_KEY,
): string {
  const apiError = extractApiError(error)
  const known = apiError && (apiError.msg.trim() || translateByErrorCode(apiError, t, te))
  if (known) {
    // Administrators find the error in the server's log by its trace id.
    return apiError.traceId && isErrorCode(apiError.data, ...INTERNAL_ERROR_CODES)
      ? `${known} (${apiError.traceId})`
      : known
  }
  return error instanceof Error && !isFromEngine(error) && error.message.trim() ? error.message : t(fallbackKey)
}

export function resolveAiErrorMessage(
  error: unknown,
  t: Translate,
  te: TextExists,
  fallbackKey: string = DEFAULT_KEY,
): string {
  const apiError = extractApiError(error)
  const message = apiError?.msg.trim()
  if (message) return message
  const aiCode = text(apiError?.data?.aiErrorCode)?.trim()
  const key = `errors.ai.${aiCode}`
  return aiCode && te(key) ? t(key) : resolveApiErrorMessage(error, t, te, fallbackKey)
}

export function tiqApiErrorFromSaResult(body: unknown, status: number): TiqApiError {
  const result = isRecord(body) ? body : {}
  return toApiError(result, typeof result.code === 'number' ? result.code : status)
}

/** An endpoint that should stream has failed as soon as it answers with JSON, whatever the result code says. */
export async function parseStreamResponseError(response: Response): Promise<TiqApiError | undefined> {
  if (response.ok && !response.headers.get('content-type')?.includes('application/json')) return undefined
  try {
    return tiqApiErrorFromSaResult(await response.json(), response.status)
  } catch {
    return response.ok ? undefined : new TiqApiError(`HTTP ${response.status}`, response.status)
  }
}

export function createTraceId(): string {
  if (typeof globalThis.crypto?.randomUUID === 'function') return crypto.randomUUID().replaceAll('-', '')
  const random = Math.floor(Math.random() * 2 ** 32)
  return Date.now() + random.toString(16).padStart(8, '0')
}

/** The text to show for anything that was caught; empty when it says nothing. */
export function getErrorMessage(value: unknown): string {
  if (extractApiError(value)) return resolveApiErrorMessage(value, hookTranslate, hasText)
  if (typeof value === 'string') return value.trim()
  if (typeof value !== 'object' || value === null || isFromEngine(value)) return ''
  const { message, msg } = value as { message?: unknown; msg?: unknown }
  return (text(message) ?? text(msg) ?? '').trim()
}
