/*
 * Turns whatever a failed request threw into one text for the user. Status numbers 401 and 403 are
 * decided first, then known words in the message, then the message itself, and last the caller's
 * fallback.
 */
import { isFromEngine } from '@/api/TiqApiError'
import { CloudDiskApiError } from '../api/CloudDiskApiError'

type Translate = (key: string) => string

/**
 * The first match wins: "no permission, offline" is reported as a network problem. Words must be
 * in lower case, as the message is lowered before the search.
 */
const KNOWN_PROBLEMS = [
  { key: 'errorNetwork', words: ['network', 'timeout', 'connect', 'offline', '网络'] },
  { key: 'errorUnauthorized', words: ['unauthorized', '未登录', '登录'] },
  { key: 'errorForbidden', words: ['forbidden', 'permission', '权限'] },
] as const

/** The client's text for a server message about network, sign-in or permission; empty for others. */
export function mapKnownBackendMessage(message: string, translate: Translate): string {
  const text = message.toLowerCase()
  const problem = KNOWN_PROBLEMS.find(({ words }) => words.some((word) => text.includes(word)))
  return problem ? translate(`plugins.cloudDisk.common.${problem.key}`) : ''
}

/** The text that tells the user why a request failed. */
export function resolveCloudDiskErrorMessage(error: unknown, translate: Translate, fallbackKey?: string): string {
  // `Object()` makes an empty object of null or undefined, which could not be destructured.
  const { statusCode, code, msg, message } = Object(error) as Record<string, unknown>
  const texts = [msg, isFromEngine(error) ? '' : message, error]
  const text = texts.find((text): text is string => typeof text === 'string' && text.trim() !== '')?.trim()
  // A CloudDiskApiError with a text is judged by that text alone: "Timeout of the disk" with 403
  // becomes the network text.
  const number = error instanceof CloudDiskApiError && text ? undefined : (statusCode ?? code)
  if (number === 401) return translate('plugins.cloudDisk.common.errorUnauthorized')
  if (number === 403) return translate('plugins.cloudDisk.common.errorForbidden')
  if (text) return mapKnownBackendMessage(text, translate) || text
  return fallbackKey ? translate(fallbackKey) : ''
}
