import { until } from '@vueuse/core'
import { signInSignal } from '@/api/session'
import { getErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { MessageType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useWsStore } from '@/store/wsStore'
import type { Message } from '@/types'
import { abortable } from '@/utils/async'
import { serializeFrame } from '@/utils/serializeFrame'
import { announceUpload } from './announceUpload'
import { getPendingChatUpload, type PendingChatUpload, retryPendingChatUpload } from './pendingUploads'
import { clearSendingTimeout, isWaitingForEcho } from './sendingTimeouts'

/** Shows a message in its chat at once and sends it. True once it was sent or waits for the connection. */
export function sendOptimisticMessage(code: string, message: Message): boolean {
  useChatStore().insertOptimisticMessage(message)
  return useWsStore().send(serializeFrame(code, message), {
    key: message.id,
    // A failed message is sent only if the user retries it.
    isWanted: () => isWaitingForEcho(message.id),
  })
}

/** Waits until the server has accepted or refused all messages. Returns the accepted ones; none after a sign-out. */
export async function whenDelivered(sent: readonly Message[]): Promise<readonly Message[]> {
  const signIn = signInSignal()
  const chatStore = useChatStore()
  const statusOf = ({ id, chatId }: Message) => chatStore.getMessage(id, chatId)?.localStatus
  const isPending = (message: Message) => statusOf(message) === 'sending' || chatStore.isUnanswered(message.id)
  await until(() => sent.some(isPending)).toBe(false)
  return signIn.aborted ? [] : sent.filter((message) => !statusOf(message))
}

/** Shows a message with a file in its chat, and sends both. The upload must be registered. */
export function sendMediaMessage(message: Message): Promise<boolean> {
  useChatStore().insertOptimisticMessage(message)
  return retryOptimisticMessage(message)
}

/** Sends a failed message again with the same id. Of a media message it sends only what the server doesn't have yet. */
export async function retryOptimisticMessage(message: Message): Promise<boolean> {
  const { id, chatId, extend } = message
  const upload = getPendingChatUpload(id)
  if (extend?.uploaded === false && !upload?.file) {
    messageError(hookTranslate('common.upload.errors.retryUnavailable'))
    useChatStore().markMessageSendFailed(id, chatId)
    return false
  }
  const announced = upload && !extend?.url ? await announce(message, upload) : message
  if (!announced) return false
  // The others receive it after all later messages: move it to the end here as well.
  if (!upload?.accepted) sendOptimisticMessage(SendCode.MESSAGE, { ...announced, timestamp: Date.now() })
  return upload ? retryPendingChatUpload(id) : true
}

/** Returns undefined if the message was recalled, or if it has failed because the server could not be reached. */
async function announce(message: Message, { file, fileHash }: PendingChatUpload): Promise<Message | undefined> {
  const { id, chatId } = message
  const signIn = signInSignal()
  const chatStore = useChatStore()
  chatStore.markMessageSending(id, chatId)
  // The announcement has a timeout of its own.
  clearSendingTimeout(id)
  try {
    const announced = file && (await abortable(announceUpload(message, { file, fileHash }), signIn))
    const isRecalled = chatStore.getMessage(id, chatId)?.messageType === MessageType.EVENT
    return isRecalled ? undefined : announced
  } catch (error) {
    if (signIn.aborted) return undefined
    console.error('Upload not announced:', error)
    messageError(getErrorMessage(error) || hookTranslate('common.upload.errors.failed'))
    chatStore.markMessageSendFailed(id, chatId)
    return undefined
  }
}
