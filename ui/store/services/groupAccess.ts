import { isGroupAccessDeniedError, resolveApiErrorMessage } from '@/api/TiqApiError'
import { messageError, messageWarning } from '@/constants/toasts'
import { hasText, hookTranslate } from '@/locales'

const LOAD_FAILED = 'chat.error.loadChatInfoFailed'

export const resolveGroupAccessDeniedMessage = (error: unknown): string =>
  resolveGroupOrApiErrorMessage(error, LOAD_FAILED)

export const resolveGroupOrApiErrorMessage = (error: unknown, fallbackKey: string): string =>
  resolveApiErrorMessage(error, hookTranslate, hasText, isGroupAccessDeniedError(error) ? LOAD_FAILED : fallbackKey)

/** Shows a warning if the group is no longer accessible, otherwise an error. */
export function showGroupApiErrorMessage(error: unknown, fallbackKey: string): void {
  const text = resolveGroupOrApiErrorMessage(error, fallbackKey)
  if (isGroupAccessDeniedError(error)) messageWarning(text)
  else messageError(text)
}

export function notifyGroupAccessDenied(text: string | null | undefined): void {
  if (text) messageWarning(text)
}
