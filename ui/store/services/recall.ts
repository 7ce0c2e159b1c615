import { watch } from 'vue'
import { signInSignal } from '@/api/session'
import { WS_CONFIG } from '@/api/WsApi'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { messageWarning } from '@/constants/toasts'
import { MessageType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import type { Message } from '@/types'
import { serverTime } from '@/utils/serverClock'
import { createUserRecords } from '@/utils/userRecords'
import { MessageBuilder } from './MessageBuilder'
import { getChatMediaUploadUiState, getPendingChatUpload } from './pendingUploads'
import { forgetUnsent } from './unsentMessages'

export const TWO_MINUTES = 120_000

/** After this time a dead connection has been noticed. Until then, what was written to it may be lost. */
const DEAD_LINK_MS = WS_CONFIG.TIMEOUT + WS_CONFIG.TIMEOUT_ERROR + WS_CONFIG.RETRY_INTERVAL

/** Recalls that the server may not have received yet. They are stored, so that quitting the client doesn't lose them. */
const records = createUserRecords<Message>(STORAGE_KEYS.preferences.recallPrefix)
const unconfirmed = new Map<string, Message>()

function forgetRecall({ id, fromId }: Message): void {
  unconfirmed.delete(id)
  records.forget(fromId, id)
}

/** Returns false if only this client has the message: it has failed, or its file is still being announced. */
function isSent({ id, localStatus, extend }: Message): boolean {
  const isAnnounced = extend?.uploaded !== false || !!extend.url
  return (localStatus !== 'failed' && isAnnounced) || !!getPendingChatUpload(id)?.accepted
}

const isInTime = ({ timestamp }: Message): boolean => !!timestamp && serverTime() < timestamp + TWO_MINUTES

/** Other users see a message only once its file was uploaded. */
const isWithoutFile = (message: Message): boolean => getChatMediaUploadUiState(message) === 'failed'

/** The server accepts recalls for two minutes. Messages that no other user has seen can always be recalled. */
export const canRecall = (message: Message): boolean =>
  !!message.mine && (!isSent(message) || isWithoutFile(message) || isInTime(message))

/** Replaces a message by a notice and sends the recall to the server, which does not confirm it. */
export function recallMessage(message: Message): void {
  const { id, chatId } = message
  const chatStore = useChatStore()
  const isStillSent = (): boolean => isSent(chatStore.getMessage(id, chatId) ?? message)
  if (isStillSent()) {
    unconfirmed.set(id, message)
    records.keep(message.fromId, message)
    // Skip late recalls of messages without a file: the server would refuse them, and no other user sees the message.
    if (isInTime(message) || !isWithoutFile(message)) sendRecall(message, isStillSent)
  }
  forgetUnsent(id)
  chatStore.backMessage(message)
}

function sendRecall(message: Message, isStillSent: () => boolean): void {
  MessageBuilder.send(SendCode.BACK, message, {
    key: `${SendCode.BACK} ${message.id}`,
    isWanted: (writtenAgo = 0) => writtenAgo < DEAD_LINK_MS && isStillSent(),
  })
  const connection = useWsStore()
  const stop = watch(
    () => connection.connected,
    (isConnected, _, onCleanup) => {
      if (!isConnected) return
      const timer = setTimeout(() => {
        stop()
        forgetRecall(message)
      }, DEAD_LINK_MS)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  signInSignal().addEventListener('abort', stop)
}

/** Shows a message again whose recall the server has refused. */
export function undoRecall(messageId: string): void {
  const message = unconfirmed.get(messageId)
  if (message) forgetRecall(message)
  useChatStore().undoRecall(messageId)
}

/** Once a user is connected, sends the recalls that were unconfirmed when the client quit or the user was signed out. */
export function resumeRecalls(): void {
  const users = useUserStore()
  const connection = useWsStore()
  watch(
    () => users.user?.id,
    () => unconfirmed.clear(),
    { flush: 'sync' },
  )
  watch(
    () => connection.connected && users.user?.id,
    (userId) => {
      for (const message of userId ? records.read(userId) : []) {
        if (unconfirmed.has(message.id)) continue
        unconfirmed.set(message.id, message)
        if (isInTime(message)) recallMessage(message)
        else confirmRecall(message.id)
      }
    },
    { immediate: true },
  )
}

/** Call it when the server has sent one of the user's messages: a recall from before a restart may have been lost. */
export function confirmRecall(messageId: string): void {
  const recall = unconfirmed.get(messageId)
  const message = recall && useChatStore().getMessage(messageId, recall.chatId)
  if (!message || message.messageType === MessageType.EVENT) return
  if (canRecall(message)) recallMessage(message)
  else {
    forgetRecall(recall)
    messageWarning(hookTranslate('errors.messageSend.RECALL_EXPIRED'))
  }
}
