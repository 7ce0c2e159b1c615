import { ElMessageBox } from 'element-plus'
import { getErrorMessage } from '@/api/TiqApiError'
import { UploadApi } from '@/api/UploadApi'
import { messageError } from '@/constants/toasts'
import { MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import { getPendingChatUpload, runChatMediaHttpUpload } from '@/store/services/pendingUploads'
import { useUserStore } from '@/store/userStore'
import type { Chat } from '@/types'
import { getFileExtension } from '@/utils/fileTypes'
import { createUploadToken, getFileMessageType, type MediaType } from './fileMessage'
import { uploadCallBack } from './uploadCallBack'
import { showUploadingToast } from './uploadingToast'

export interface FileHandlerOptions {
  /** The extensions that the server takes. */
  uploadFileType: readonly string[]
  /** In bytes; 0 is no limit. */
  maxUploadSize?: number
}

/** Puts a file that was pasted, dropped or captured into a chat. */
export class FileHandler {
  constructor(private readonly options: FileHandlerOptions) {}

  /** Ends with the upload; whatever goes wrong is shown, not thrown. */
  async handleFile(chat: Chat | null | undefined, file: File): Promise<void> {
    const type = this.accept(file)
    if (!type || !chat) return
    try {
      if (type !== MessageType.IMAGE) await confirmUpload(file)
      await uploadChatFile(chat, file, type)
    } catch (error) {
      showUploadError(error)
    }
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

export function showUploadError(error: unknown): void {
  console.error('Upload failed:', error)
  messageError(getErrorMessage(error) || hookTranslate('common.upload.errors.failed'))
}

async function confirmUpload(file: File): Promise<void> {
  const text = hookTranslate('chat.upload.confirmMessage', { file: file.name })
  try {
    await ElMessageBox.confirm(text, hookTranslate('common.dialog.confirm'), {
      type: 'info',
      confirmButtonText: hookTranslate('common.actions.confirm'),
      cancelButtonText: hookTranslate('common.actions.cancel'),
    })
  } catch {
    throw new Error('Upload cancelled by user')
  }
}

/** The server learns of the file and its chat first, then everybody sees the message, then the bytes follow. */
export async function uploadChatFile(chat: Chat, file: File, type: string): Promise<void> {
  const userId = useUserStore().user?.id
  const closeToast = showUploadingToast()
  try {
    const fileHash = createUploadToken()
    const info = await UploadApi.preUpload({
      fileHash,
      fileExt: getFileExtension(file.name),
      fileSize: file.size,
      fileName: file.name,
    })
    if (userId) {
      const timestamp = String(Date.now())
      await UploadApi.registerNotice({ fileHash, chatId: chat.id, chatType: chat.type, fromId: userId, timestamp })
    }
    // Somebody else may have signed in by now.
    if (!info?.url || useUserStore().user?.id !== userId) return
    const messageId = uploadCallBack(chat, { ...info, fileName: file.name }, type, { file, fileHash })
    const pending = getPendingChatUpload(messageId)
    if (pending) await runChatMediaHttpUpload(pending)
  } finally {
    closeToast()
  }
}
