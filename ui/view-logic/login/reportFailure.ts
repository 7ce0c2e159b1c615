import { getErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { isChunkFailure } from '@/view-logic/platform/missingChunks'

/** Shows a failed request of the sign-in pages. */
export function reportFailure(error: unknown): void {
  if (!isChunkFailure(error)) messageError(getErrorMessage(error) || hookTranslate('network.errors.requestFailed'))
}
