import { extractApiError, isErrorCode, isFromEngine } from '@/api/TiqApiError'

type Translate = (key: string) => string

const ERROR_PATTERNS = {
  expired: /expired|过期/i,
  invalidStatus: /invalid.*status|状态无效/is,
  notScanned: /scan the qr code first|请先扫描/i,
  userMismatch: /user mismatch|用户不匹配/i,
}

function extractErrorMessage(error: unknown): string {
  if (typeof error === 'string') return error.trim()
  if (typeof error !== 'object' || error === null || isFromEngine(error)) return ''
  const { msg, message } = error as { msg?: unknown; message?: unknown }
  for (const text of [msg, message]) if (typeof text === 'string' && text.trim()) return text.trim()
  return ''
}

const matchQrcodeErrorKind = (message: string): string | undefined =>
  Object.entries(ERROR_PATTERNS).find(([, pattern]) => pattern.test(message))?.[0]

/** Returns true if the server no longer accepts the code. */
export const isExpired = (error: unknown): boolean =>
  isErrorCode(extractApiError(error)?.data, 'QRCODE_EXPIRED') ||
  matchQrcodeErrorKind(extractErrorMessage(error)) === 'expired'

/** Returns the client's text for known errors, which says what to do, or else the server's text. */
export function resolveQrcodeErrorMessage(
  error: unknown,
  translate: Translate,
  fallbackKey = 'login.qrcodeErrors.generic',
): string {
  const message = extractErrorMessage(error)
  const kind = matchQrcodeErrorKind(message)
  return kind ? translate(`login.qrcodeErrors.${kind}`) : message || translate(fallbackKey)
}
