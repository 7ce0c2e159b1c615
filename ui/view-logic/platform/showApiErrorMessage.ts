import { resolveApiErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hasText, hookTranslate } from '@/locales'

/** Says why something was refused or failed, in the nearest words there are. */
export const showApiErrorMessage = (error: unknown, fallbackKey: string): void =>
  messageError(resolveApiErrorMessage(error, hookTranslate, hasText, fallbackKey))
