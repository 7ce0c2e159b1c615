import { ref, shallowReactive } from 'vue'
import { isGroupAccessDeniedError } from '@/api/TiqApiError'
import { MESSAGE_SENDING_TIMEOUT_MS } from '@/constants/messages'
import { MessageType } from '@/enum'
import type { Message } from '@/types'
import { findArrived } from '../services/findArrived'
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

interface Options {
  messages: MessageLists
  /** Stores messages from the server. */
  receive(received: readonly Message[], chatId: string): unknown
}

/** The status of sent messages, and the two signals by which the composer follows it. */
export function createSending({ messages, receive }: Options) {
  const { addFailed, addSent, changeMessage, getMessage, listOf } = messages
  /**
   * Messages that the server has not answered in time, or not before a restart or sign-out. It may have them: look for them
   * in the chat's history before telling the user that they have failed.
   */
  const unanswered = shallowReactive(new Map<string, Message>())
  let nextCheck: ReturnType<typeof setTimeout> | undefined
  // An increased counter is the signal. The fields beside it identify the message.
  const composerEchoTick = ref(0)
  const composerEchoMessageId = ref<string>()
  const composerSendUnlockTick = ref(0)
  const composerUnlockChatId = ref<string>()
  const composerUnlockMessageId = ref<string>()

  /** Call it when the server has a message of the user. */
  function notifyComposerEcho(messageId: string, chatId?: string): void {
    accept(messageId)
    // A message whose file is missing still counts as unsent.
    if (getMessage(messageId, chatId)?.extend?.uploaded !== false) settle(messageId)
    composerEchoMessageId.value = messageId
    composerEchoTick.value += 1
  }

  function settle(messageId: string): void {
    unanswered.delete(messageId)
    forgetUnsent(messageId)
  }

  function notifyComposerSendUnlock(chatId?: string, messageId?: string): void {
    composerUnlockChatId.value = chatId
    composerUnlockMessageId.value = messageId
    composerSendUnlockTick.value += 1
  }

  function insertOptimisticMessage(message: Message): void {
    const sent = addSent(message)
    unanswered.delete(sent.id)
    keepUnsent(sent)
    scheduleSendingTimeout(sent.id, () => expire(sent))
  }

  function expire(sent: Message): void {
    const { id, chatId } = sent
    unanswered.set(id, sent)
    changeMessage(id, chatId, (message) => ({ ...message, localStatus: 'failed' }))
    notifyComposerSendUnlock(chatId, id)
    // Messages that were sent together also expire together.
    checkLater(0)
  }

  /** Call it when the user is connected: checks what had no answer before a restart, a sign-out or the break. */
  function resumeUnsent(userId: string): void {
    for (const message of readUnsent(userId)) {
      if (!getMessage(message.id, message.chatId)?.localStatus) unanswered.set(message.id, message)
    }
    checkUnanswered()
  }

  function checkLater(delay: number): void {
    clearTimeout(nextCheck)
    nextCheck = setTimeout(checkUnanswered, delay)
  }

  function checkUnanswered(): void {
    for (const chatId of new Set([...unanswered.values()].map((message) => message.chatId))) void checkChat(chatId)
  }

  async function checkChat(chatId: string): Promise<void> {
    const sent = [...unanswered.values()].filter((message) => message.chatId === chatId)
    try {
      receive(await findArrived(sent), chatId)
    } catch (error) {
      // Try again later, unless the user has left the group: then the messages have failed.
      if (!isGroupAccessDeniedError(error)) return checkLater(MESSAGE_SENDING_TIMEOUT_MS)
    }
    for (const message of sent) if (unanswered.get(message.id) === message) fail(message)
  }

  /** For an unanswered message that the server doesn't have. */
  function fail(message: Message): void {
    const { id, chatId, localStatus } = message
    unanswered.delete(id)
    const shown = getMessage(id, chatId)
    if (!shown) addFailed(message)
    const isTold = localStatus === 'failed'
    const isUploading = shown?.localStatus === 'sending'
    if (!isTold && !isUploading) markMessageSendFailed(id, chatId)
  }

  /** Marks a message as failed and tells the user. */
  function markMessageSendFailed(messageId: string, chatId?: string): void {
    clearSendingTimeout(messageId)
    changeMessage(messageId, chatId, (message) => ({ ...message, localStatus: 'failed' }))
    const message = getMessage(messageId, chatId)
    // A recalled message has become an event.
    if (!message || message.messageType === MessageType.EVENT) return
    updateUnsent(message)
    tellFailure(message)
  }

  /** Marks a message as "sending" without a timeout, for example while its file is uploaded. */
  function markMessageSending(messageId: string, chatId: string): void {
    changeMessage(messageId, chatId, (message) => ({ ...message, localStatus: 'sending' }))
    const message = getMessage(messageId, chatId)
    if (message) updateUnsent(message)
  }

  function markChatMediaUploadComplete(messageId: string, chatId: string): void {
    changeMessage(messageId, chatId, ({ localStatus: _, ...message }) => ({
      ...message,
      extend: { ...message.extend, uploaded: true },
    }))
    settle(messageId)
  }

  const findLatestSendingMessageId = (chatId: string): string | undefined =>
    listOf(chatId).findLast(({ localStatus }) => localStatus === 'sending')?.id

  /**
   * Marks a message as failed that the server has refused, and unlocks its composer. Without an id it is the latest
   * pending message of the chat.
   */
  function notifySendRejected(chatId?: string, messageId?: string): void {
    const refused = messageId || (chatId && findLatestSendingMessageId(chatId)) || undefined
    if (refused) markMessageSendFailed(refused, chatId)
    notifyComposerSendUnlock(chatId, refused)
  }

  return {
    composerEchoTick,
    composerEchoMessageId,
    composerSendUnlockTick,
    composerUnlockChatId,
    composerUnlockMessageId,
    notifyComposerEcho,
    notifyComposerSendUnlock,
    insertOptimisticMessage,
    resumeUnsent,
    isUnanswered: (messageId: string): boolean => unanswered.has(messageId),
    forgetUnanswered: (): void => unanswered.clear(),
    markMessageSendFailed,
    markMessageSending,
    markChatMediaUploadComplete,
    notifySendRejected,
  }
}
