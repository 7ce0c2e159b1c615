import { getErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

/** Before the sign-in every failed request is one toast. */
export const reportFailure = (error: unknown): void =>
  messageError(getErrorMessage(error) || hookTranslate('network.errors.requestFailed'))
