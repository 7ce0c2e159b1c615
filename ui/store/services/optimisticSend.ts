import { messageError } from '@/constants/toasts'
import { SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useWsStore } from '@/store/wsStore'
import type { Message } from '@/types'
import { wireText } from '@/utils/wireText'
import { getPendingChatUpload, retryPendingChatUpload } from './pendingUploads'

/** Shows a message in its chat at once and sends it. True once it was sent or waits for the connection. */
export function sendOptimisticMessage(code: string, message: Message): boolean {
  useChatStore().insertOptimisticMessage({
    ...message,
    mine: true,
    timestamp: message.timestamp ?? Date.now(),
    localStatus: 'sending',
  })
  return sendWirePayload(code, message)
}

/** Sends a message that its chat shows already. */
export const sendWirePayload = (code: string, message: Message): boolean =>
  useWsStore().send(wireText(code, message), {
    key: message.id,
    // One that has failed while it waited leaves only when the user sends it again.
    isWanted: () => useChatStore().getMessage(message.id)?.localStatus !== 'failed',
  })

/** Sends a failed message again under its own id: of a media message only what the server has not got yet. */
export async function retryOptimisticMessage(message: Message): Promise<boolean> {
  const { id, chatId, chatType } = message
  if (!id) return false
  const chatStore = useChatStore()
  const upload = getPendingChatUpload(id)
  if (message.extend?.uploaded === false && !upload?.file) {
    messageError(hookTranslate('common.upload.errors.retryUnavailable'))
    chatStore.markMessageSendFailed(id, chatId)
    return false
  }
  if (!upload?.accepted) {
    chatStore.markMessageSending(id, chatId, chatType)
    sendWirePayload(SendCode.MESSAGE, message)
  }
  return upload ? retryPendingChatUpload(id) : true
}
