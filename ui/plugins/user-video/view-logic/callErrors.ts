import { isTiqApiError, resolveApiErrorMessage } from '@/api/TiqApiError'
import { hasText, hookTranslate } from '@/locales'

const MICROPHONE_REFUSALS = ['NotAllowedError', 'PermissionDeniedError']

export const isMicrophonePermissionError = (error: unknown): boolean =>
  error instanceof Error && MICROPHONE_REFUSALS.includes(error.name)

/** The text for a failed connection: the server's reason if it gave one, else a general text. */
export function resolveVideoCallConnectionErrorMessage(error: unknown): string {
  const text = 'plugins.userVideo.errors.connectionFailed'
  return isTiqApiError(error) ? resolveApiErrorMessage(error, hookTranslate, hasText, text) : hookTranslate(text)
}

export const resolveVideoCallMediaErrorMessage = (error: unknown, isVideo: boolean): string =>
  hookTranslate(
    isVideo && !isMicrophonePermissionError(error)
      ? 'plugins.userVideo.errors.mediaPermission'
      : 'plugins.userVideo.errors.audioPermission',
  )
