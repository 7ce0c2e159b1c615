import { resolveAiErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hasText, hookTranslate } from '@/locales'

/** Shows why a request to the assistant failed. */
export function showAiError(error: unknown): void {
  console.error('Refused:', error)
  messageError(resolveAiErrorMessage(error, hookTranslate, hasText))
}
