import { messageError, messageSuccess } from '@/constants/toasts'
import { MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import { isImageFile } from '@/utils/fileTypes'
import { type ForwardContent, forwardMessages } from '@/view-logic/chat/forward/forwardMessages'
import type { CloudDiskFileItem } from '../types'
import { fileTypeOf } from '../utils/CloudDiskFileUtils'
import { askForChats } from './askForChats'

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.fileList.messages.${key}`, values)

/** The file stays where it is: the message leads to its place on the disk. */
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

/** Asks for chats and sends them the files, each as a message of its own. */
export function forwardFiles(files: readonly CloudDiskFileItem[]): void {
  const messages = files.map(createFileMessagePayload)
  askForChats(async (targets) => {
    try {
      await forwardMessages(messages, targets, (chatCount) =>
        messageSuccess(text('shareSuccess', { fileCount: files.length, chatCount })),
      )
    } catch (error) {
      console.error('Files not sent:', error)
      messageError(text('shareFailed'))
    }
  })
}
