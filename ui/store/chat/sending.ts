import { ref } from 'vue'
import { MESSAGE_SENDING_TIMEOUT_MS } from '@/constants/messages'
import type { ChatType } from '@/enum'
import type { Message } from '@/types'
import { clearSendingTimeout, startSendingTimeout } from '../services/sendingTimeouts'
import type { MessageLists } from './messageLists'

let accept = (_messageId: string): void => {}
/** Names what else waits for the server to have a message: the file that goes with it. */
export const onAccepted = (handle: typeof accept): void => {
  accept = handle
}

/** How a sent message fares, and the two signals by which its composer hears of it. */
export function createSending({ addSent, changeMessage, getMessage, listOf }: MessageLists) {
  // A counter that changes is the signal; the fields beside it say which message it is about.
  const composerEchoTick = ref(0)
  const composerEchoChatId = ref<string>()
  const composerEchoChatType = ref<ChatType>()
  const composerEchoMessageId = ref<string>()
  const composerSendUnlockTick = ref(0)
  const composerUnlockChatId = ref<string>()
  const composerUnlockChatType = ref<ChatType>()
  const composerUnlockMessageId = ref<string>()

  /** An own message came back from the server. */
  function notifyComposerEcho(chatId: string, chatType: ChatType, messageId?: string): void {
    if (messageId) accept(messageId)
    composerEchoChatId.value = chatId
    composerEchoChatType.value = chatType
    composerEchoMessageId.value = messageId
    composerEchoTick.value += 1
  }

  /** A message has failed: its composer may send again. */
  function notifyComposerSendUnlock(chatId?: string, chatType?: ChatType, messageId?: string): void {
    composerUnlockChatId.value = chatId
    composerUnlockChatType.value = chatType
    composerUnlockMessageId.value = messageId
    composerSendUnlockTick.value += 1
  }

  const scheduleSendingTimeout = (messageId: string, chatId: string, chatType: ChatType): void =>
    startSendingTimeout(messageId, MESSAGE_SENDING_TIMEOUT_MS, () => {
      if (getMessage(messageId, chatId)?.localStatus !== 'sending') return
      markMessageSendFailed(messageId, chatId)
      notifyComposerSendUnlock(chatId, chatType, messageId)
    })

  function insertOptimisticMessage(message: Message): void {
    addSent(message)
    if (message.id) scheduleSendingTimeout(message.id, message.chatId, message.chatType)
  }

  function markMessageSendFailed(messageId: string, chatId?: string): void {
    clearSendingTimeout(messageId)
    changeMessage(messageId, chatId, (message) => ({ ...message, localStatus: 'failed' }))
  }

  function markMessageSending(messageId: string, chatId: string, chatType: ChatType): void {
    const isFiled = changeMessage(messageId, chatId, (message) => ({ ...message, localStatus: 'sending' }))
    if (isFiled) scheduleSendingTimeout(messageId, chatId, chatType)
  }

  function markChatMediaUploadComplete(messageId: string, chatId: string): void {
    clearSendingTimeout(messageId)
    changeMessage(messageId, chatId, ({ localStatus: _, ...message }) => ({
      ...message,
      extend: { ...message.extend, uploaded: true },
    }))
  }

  const findLatestSendingMessageId = (chatId: string): string | undefined =>
    listOf(chatId).findLast((message) => message.id && message.localStatus === 'sending')?.id

  /** The server refused a message. Without an id it is the latest one of the chat that is still on its way. */
  function notifySendRejected(chatId?: string, chatType?: ChatType, messageId?: string): void {
    const refused = messageId || (chatId && findLatestSendingMessageId(chatId))
    if (refused) markMessageSendFailed(refused, chatId)
    notifyComposerSendUnlock(chatId, chatType, refused || undefined)
  }

  return {
    composerEchoTick,
    composerEchoChatId,
    composerEchoChatType,
    composerEchoMessageId,
    composerSendUnlockTick,
    composerUnlockChatId,
    composerUnlockChatType,
    composerUnlockMessageId,
    notifyComposerEcho,
    notifyComposerSendUnlock,
    insertOptimisticMessage,
    markMessageSendFailed,
    markMessageSending,
    markChatMediaUploadComplete,
    findLatestSendingMessageId,
    notifySendRejected,
  }
}
