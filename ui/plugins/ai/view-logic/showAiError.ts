import { resolveAiErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hasText, hookTranslate } from '@/locales'

/** Says why the assistant's server has refused something. */
export function showAiError(error: unknown): void {
  console.error('Refused:', error)
  messageError(resolveAiErrorMessage(error, hookTranslate, hasText))
}
