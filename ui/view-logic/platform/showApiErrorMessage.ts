import { resolveApiErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { hasText, hookTranslate } from '@/locales'
import { isChunkFailure } from './missingChunks'

/** Returns the text for the server's error code, the server's own message, or the fallback. */
export const describeApiError = (error: unknown, fallbackKey?: string): string =>
  resolveApiErrorMessage(error, hookTranslate, hasText, fallbackKey)

/** An aborted request needs no message: its session or view has ended. */
const isAborted = (error: unknown): boolean => error instanceof DOMException && error.name === 'AbortError'

export function showApiErrorMessage(error: unknown, fallbackKey: string): void {
  if (!isAborted(error) && !isChunkFailure(error)) messageError(describeApiError(error, fallbackKey))
}
