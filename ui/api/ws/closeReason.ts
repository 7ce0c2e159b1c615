const SUPPRESS_CLOSE_REASON_MS = 2000
const IGNORED_CLOSE_REASONS: ReadonlySet<string> = new Set(['receive close flag'])

const AUTH_FAILURE_TEXTS = ['未登录', '登录已失效', '登录状态', '绑定用户失败', '绑定信息缺失']
const AUTH_FAILURE_WORDS = ['unauthorized', 'session has expired', 'sign in again']

let suppressedUntil = 0

/** The user has just read why; a close that follows from the same fault need not say it again. */
export const markWsStructuredErrorNotified = (): void => {
  suppressedUntil = performance.now() + SUPPRESS_CLOSE_REASON_MS
}

export const shouldToastWsCloseReason = (): boolean => performance.now() >= suppressedUntil

export function normalizeWsCloseReason(reason: string): string | undefined {
  const text = reason.trim()
  return text && !IGNORED_CLOSE_REASONS.has(text) ? text : undefined
}

export function isAuthFailureReason(reason: string): boolean {
  const lower = reason.toLowerCase()
  return (
    AUTH_FAILURE_TEXTS.some((text) => reason.includes(text)) || AUTH_FAILURE_WORDS.some((word) => lower.includes(word))
  )
}
