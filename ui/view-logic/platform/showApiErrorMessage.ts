import { resolveApiErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hasText, hookTranslate } from '@/locales'
import { isChunkFailure } from './missingChunks'

/** Why something was refused or failed, in the nearest words there are. */
export const describeApiError = (error: unknown, fallbackKey?: string): string =>
  resolveApiErrorMessage(error, hookTranslate, hasText, fallbackKey)

/** A request that was given up has not failed: nobody waits for it any more. */
const isGivenUp = (error: unknown): boolean => error instanceof DOMException && error.name === 'AbortError'

export function showApiErrorMessage(error: unknown, fallbackKey: string): void {
  if (!isGivenUp(error) && !isChunkFailure(error)) messageError(describeApiError(error, fallbackKey))
}
