import { hookTranslate } from '@/locales'

/** A refusal by the client's own checks; its message is the text for the user. */
export class CloudDiskApiError extends Error {
  override readonly name = 'CloudDiskApiError'

  constructor(
    message: string,
    readonly code?: number | string,
  ) {
    super(message)
  }

  /** `reason` is a key of the catalogue below "api.errors". */
  static of(reason: string, values?: Record<string, unknown>): CloudDiskApiError {
    return new CloudDiskApiError(hookTranslate(`plugins.cloudDisk.api.errors.${reason}`, values))
  }
}
