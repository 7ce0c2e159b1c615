import { ref } from 'vue'
import type { Message } from '@/types'
import { clearSendingTimeout, scheduleSendingTimeout } from '../services/sendingTimeouts'
import { forgetUnsent, keepUnsent, readUnsent, updateUnsent } from '../services/unsentMessages'
import type { MessageLists } from './messageLists'

let accept = (_messageId: string): void => {}
/** Sets what else happens when the server has an own message. */
export const onAccepted = (handle: typeof accept): void => {
  accept = handle
}

let tellFailure = (_message: Message): void => {}
/** Sets the function that shows the user that a message has failed. */
export const onSendFailed = (handle: typeof tellFailure): void => {
  tellFailure = handle
}

/** The status of sent messages, and the two signals by which the composer follows it. */
export function createSending({ addFailed, addSent, changeMessage, getMessage, listOf }: MessageLists) {
  // An increased counter is the signal. The fields beside it identify the message.
  const composerEchoTick = ref(0)
  const composerEchoMessageId = ref<string>()
  const composerSendUnlockTick = ref(0)
  const composerUnlockChatId = ref<string>()
  const composerUnlockMessageId = ref<string>()

  /** Call it when the server has a message of the user. */
  function notifyComposerEcho(messageId: string): void {
    accept(messageId)
    forgetUnsent(messageId)
    composerEchoMessageId.value = messageId
    composerEchoTick.value += 1
  }

  function insertOptimisticMessage(message: Message): void {
    const { id, chatId } = message
    keepUnsent(addSent(message))
    scheduleSendingTimeout(id, () => notifySendRejected(chatId, id))
  }

  /** Shows messages as failed that were pending when the client quit or the user was signed out. */
  function restoreUnsent(userId: string): void {
    const unsent = readUnsent(userId)
    addFailed(unsent)
    for (const message of unsent) if (message.localStatus === 'sending') noteFailure(message.id, message.chatId)
  }

  function markMessageSendFailed(messageId: string, chatId?: string): void {
    clearSendingTimeout(messageId)
    changeMessage(messageId, chatId, (message) => ({ ...message, localStatus: 'failed' }))
    noteFailure(messageId, chatId)
  }

  function noteFailure(messageId: string, chatId?: string): void {
    const message = getMessage(messageId, chatId)
    if (!message) return
    updateUnsent(message)
    tellFailure(message)
  }

  /** Marks a message as "sending" without a timeout, for example while its file is uploaded. */
  function markMessageSending(messageId: string, chatId: string): void {
    changeMessage(messageId, chatId, (message) => ({ ...message, localStatus: 'sending' }))
  }

  function markChatMediaUploadComplete(messageId: string, chatId: string): void {
    changeMessage(messageId, chatId, ({ localStatus: _, ...message }) => ({
      ...message,
      extend: { ...message.extend, uploaded: true },
    }))
  }

  const findLatestSendingMessageId = (chatId: string): string | undefined =>
    listOf(chatId).findLast(({ localStatus }) => localStatus === 'sending')?.id

  /**
   * Marks a message as failed that the server has refused or not answered, and unlocks its composer. Without an id it
   * is the latest pending message of the chat.
   */
  function notifySendRejected(chatId?: string, messageId?: string): void {
    const refused = messageId || (chatId && findLatestSendingMessageId(chatId)) || undefined
    if (refused) markMessageSendFailed(refused, chatId)
    composerUnlockChatId.value = chatId
    composerUnlockMessageId.value = refused
    composerSendUnlockTick.value += 1
  }

  return {
    composerEchoTick,
    composerEchoMessageId,
    composerSendUnlockTick,
    composerUnlockChatId,
    composerUnlockMessageId,
    notifyComposerEcho,
    insertOptimisticMessage,
    restoreUnsent,
    markMessageSendFailed,
    markMessageSending,
    markChatMediaUploadComplete,
    notifySendRejected,
  }
}
