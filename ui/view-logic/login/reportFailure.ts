import { getErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

/** Shows a failed request of the sign-in pages. */
export const reportFailure = (error: unknown): void =>
  messageError(getErrorMessage(error) || hookTranslate('network.errors.requestFailed'))
