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
      await upload(chat, file, type)
    } catch (error) {
      console.error('Upload failed:', error)
      messageError(getErrorMessage(error) || hookTranslate('common.upload.errors.failed'))
    }
  }

  private accept(file: File): MediaType | undefined {
    const { uploadFileType, maxUploadSize = 0 } = this.options
    const type = getFileMessageType(file, uploadFileType)
    if (!type) {
      messageError(hookTranslate('common.upload.errors.unsupportedType', { types: uploadFileType.join(', ') }))
      return undefined
    }
    if (maxUploadSize === 0 || file.size <= maxUploadSize) return type
    messageError(hookTranslate('common.upload.errors.sizeLimit', { size: (maxUploadSize / 1024 / 1024).toFixed(0) }))
    return undefined
  }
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
async function upload(chat: Chat, file: File, type: MediaType): Promise<void> {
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
