import { messageError } from '@/constants/toasts'
import { MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Chat } from '@/types'
import { createSerialQueue } from '@/utils/async'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { getFileMessageType, type MediaType } from './fileMessage'
import { uploadChatFile } from './uploadChatFile'

interface FileHandlerOptions {
  /** Extensions that the server accepts. */
  uploadFileType: readonly string[]
  /** In bytes; 0 means no limit. */
  maxUploadSize?: number
}

/** Sends pasted, dropped or captured files to a chat. */
export class FileHandler {
  /** Asks about one file at a time: with stacked dialogs, the confirming key would also reach the composer. */
  private readonly askInOrder = createSerialQueue()

  constructor(private readonly options: FileHandlerOptions) {}

  /** Resolves when the upload has ended. Failures are shown, not thrown. */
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

/** Shows an error if the file is too large. A limit of 0 means no limit. */
export function isWithinSizeLimit(file: File, limit: number): boolean {
  if (limit === 0 || file.size <= limit) return true
  messageError(hookTranslate('common.upload.errors.sizeLimit', { size: (limit / 1024 / 1024).toFixed(0) }))
  return false
}

const confirmUpload = (file: File): Promise<boolean> =>
  askToConfirm({ text: hookTranslate('chat.upload.confirmMessage', { file: file.name }), type: 'info' })
