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
/** Sets who tells the user that a message has failed. */
export const onSendFailed = (handle: typeof tellFailure): void => {
  tellFailure = handle
}

/** How a sent message fares, and the two signals by which its composer hears of it. */
export function createSending({ addFailed, addSent, changeMessage, getMessage, listOf }: MessageLists) {
  // A counter that changes is the signal; the fields beside it say which message it is about.
  const composerEchoTick = ref(0)
  const composerEchoMessageId = ref<string>()
  const composerSendUnlockTick = ref(0)
  const composerUnlockChatId = ref<string>()
  const composerUnlockMessageId = ref<string>()

  /** The server has an own message. */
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

  /** The server has the message but not its file, which may take all the time that the line needs. */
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
   * The server refused a message or never answered: its composer may send again. Without an id it is the latest one of
   * the chat that is still on its way.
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
