import { isChatImageExtension } from '@/config/sysConfig'
import { MessageType, SendCode } from '@/enum'
import { sendOptimisticMessage } from '@/store/services/optimisticSend'
import { registerPendingChatUpload } from '@/store/services/pendingUploads'
import type { Chat, UploadInfo } from '@/types'
import { MessageBuilder } from '@/utils/MessageBuilder'

/** Sends the message of a file that the server expects; the file follows. Gives the id of the message. */
export function uploadCallBack(
  chat: Chat,
  info: UploadInfo,
  messageType: string,
  pending?: { file: File; fileHash: string },
): string {
  const message = {
    ...MessageBuilder.base(chat.id, chat.type),
    // A picture that was chosen as a file is sent as a picture all the same.
    messageType: isChatImageExtension(info.fileExt ?? '') ? MessageType.IMAGE : messageType,
    content: '',
    timestamp: Date.now(),
    extend: info,
  }
  sendOptimisticMessage(SendCode.MESSAGE, message)
  if (pending) {
    const { id: messageId, chatId, chatType } = message
    registerPendingChatUpload({ messageId, chatId, chatType, messageType: message.messageType, ...pending })
  }
  return message.id
}
