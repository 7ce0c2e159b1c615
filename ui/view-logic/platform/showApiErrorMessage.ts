import { resolveApiErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hasText, hookTranslate } from '@/locales'

/** Why something was refused or failed, in the nearest words there are. */
export const describeApiError = (error: unknown, fallbackKey?: string): string =>
  resolveApiErrorMessage(error, hookTranslate, hasText, fallbackKey)

export const showApiErrorMessage = (error: unknown, fallbackKey: string): void =>
  messageError(describeApiError(error, fallbackKey))
