import { messageError } from '@/constants/toasts'
import { SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useWsStore } from '@/store/wsStore'
import type { Message } from '@/types'
import { serializeFrame } from '@/utils/serializeFrame'
import { getPendingChatUpload, retryPendingChatUpload } from './pendingUploads'
import { isWaitingForEcho } from './sendingTimeouts'

/** Shows a message in its chat at once and sends it. True once it was sent or waits for the connection. */
export function sendOptimisticMessage(code: string, message: Message): boolean {
  useChatStore().insertOptimisticMessage(message)
  return useWsStore().send(serializeFrame(code, message), {
    key: message.id,
    // One that has failed leaves only when the user sends it again.
    isWanted: () => isWaitingForEcho(message.id),
  })
}

/** Sends a failed message again under its own id: of a media message only what the server has not got yet. */
export async function retryOptimisticMessage(message: Message): Promise<boolean> {
  const { id, chatId } = message
  const upload = getPendingChatUpload(id)
  if (message.extend?.uploaded === false && !upload?.file) {
    messageError(hookTranslate('common.upload.errors.retryUnavailable'))
    useChatStore().markMessageSendFailed(id, chatId)
    return false
  }
  // Others will read it after all that has been said since, and so does its sender.
  if (!upload?.accepted) sendOptimisticMessage(SendCode.MESSAGE, { ...message, timestamp: Date.now() })
  return upload ? retryPendingChatUpload(id) : true
}
