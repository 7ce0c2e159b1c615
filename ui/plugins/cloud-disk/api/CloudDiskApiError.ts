import { hookTranslate } from '@/locales'

/** An error that the client raises itself; its message is shown to the user. */
export class CloudDiskApiError extends Error {
  override readonly name = 'CloudDiskApiError'

  constructor(
    message: string,
    readonly code?: number | string,
  ) {
    super(message)
  }

  /** `reason` is a translation key below "api.errors". */
  static of(reason: string, values?: Record<string, unknown>): CloudDiskApiError {
    return new CloudDiskApiError(hookTranslate(`plugins.cloudDisk.api.errors.${reason}`, values))
  }
}
