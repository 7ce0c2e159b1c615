import { messageError } from '@/constants/toasts'
import { MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Chat } from '@/types'
import { createSerialQueue } from '@/utils/async'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { getFileMessageType, type MediaType } from './fileMessage'
import { uploadChatFile } from './uploadChatFile'

interface FileHandlerOptions {
  /** The extensions that the server takes. */
  uploadFileType: readonly string[]
  /** In bytes; 0 is no limit. */
  maxUploadSize?: number
}

/** Puts files that were pasted, dropped or captured together into a chat. */
export class FileHandler {
  /** Asks about one file at a time: the keys that answer stacked dialogs would reach the composer below. */
  private readonly askInOrder = createSerialQueue()

  constructor(private readonly options: FileHandlerOptions) {}

  /** Ends with the upload; whatever goes wrong is shown, not thrown. */
  async handleFile(chat: Chat | null | undefined, file: File): Promise<void> {
    const type = this.accept(file)
    if (!type || !chat) return
    if (type === MessageType.IMAGE || (await this.askInOrder(() => confirmUpload(file))))
      await uploadChatFile(chat, file, type)
  }

  private accept(file: File): MediaType | undefined {
    const { uploadFileType, maxUploadSize = 0 } = this.options
    const type = getFileMessageType(file, uploadFileType)
    if (!type) showUnsupportedType(uploadFileType)
    return type && isWithinSizeLimit(file, maxUploadSize) ? type : undefined
  }
}

export const showUnsupportedType = (allowed: readonly string[]): void =>
  messageError(hookTranslate('common.upload.errors.unsupportedType', { types: allowed.join(', ') }))

/** Also tells the user when a file is too large; a limit of 0 is none. */
export function isWithinSizeLimit(file: File, limit: number): boolean {
  if (limit === 0 || file.size <= limit) return true
  messageError(hookTranslate('common.upload.errors.sizeLimit', { size: (limit / 1024 / 1024).toFixed(0) }))
  return false
}

const confirmUpload = (file: File): Promise<boolean> =>
  askToConfirm({ text: hookTranslate('chat.upload.confirmMessage', { file: file.name }), type: 'info' })
