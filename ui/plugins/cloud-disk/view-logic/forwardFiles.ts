/*
 * Sends files of the disk to chats as messages that refer to their existing address. The messages
 * are built before the picker opens; the sending runs later, in the callback that receives the
 * chosen chats.
 */
import { messageError, messageSuccess } from '@/constants/toasts'
import { MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import { isImageFile } from '@/utils/fileTypes'
import { type ForwardContent, forwardMessages } from '@/view-logic/chat/forward/forwardMessages'
import type { CloudDiskFileItem } from '../types'
import { fileTypeOf } from '../utils/CloudDiskFileUtils'
import { openUserChooseForForward } from './openUserChooseForForward'

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.fileList.messages.${key}`, values)

/** The message links to the file on the disk, without another upload. */
export const createFileMessagePayload = (file: CloudDiskFileItem): ForwardContent => ({
  messageType: isImageFile(fileTypeOf(file)) ? MessageType.IMAGE : MessageType.FILE,
  content: '',
  extend: {
    fileName: file.fileName,
    fileSize: file.fileSize,
    fileExt: file.fileType,
    url: file.fileUrl,
    uploaded: true,
  },
})

/** Lets the user pick chats and sends each file as a message. */
export function forwardFiles(files: readonly CloudDiskFileItem[]): void {
  const messages = files.map(createFileMessagePayload)
  openUserChooseForForward(async (targets) => {
    try {
      // The number of chats in the notice is the one that `forwardMessages` passes to this
      // callback.
      await forwardMessages(messages, targets, (chatCount) =>
        messageSuccess(text('shareSuccess', { fileCount: files.length, chatCount })),
      )
    } catch (error) {
      // Handled here because `forwardFiles` has returned long before, so its caller could not
      // catch the error.
      console.error('Files not sent:', error)
      messageError(text('shareFailed'))
    }
  })
}
