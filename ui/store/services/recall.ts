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
import { findArrived } from './findArrived'
import { MessageBuilder } from './MessageBuilder'
import { getChatMediaUploadUiState, getPendingChatUpload } from './pendingUploads'
import { clearSendingTimeout } from './sendingTimeouts'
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

/** Returns true if the server has confirmed the message. */
const isAccepted = ({ id, localStatus }: Message): boolean => !localStatus || !!getPendingChatUpload(id)?.accepted

/** Returns false if only this client has the message: it has failed, or its file is still being announced. */
function mayBeSent(message: Message): boolean {
  const { id, localStatus, extend } = message
  const hasFailed = localStatus === 'failed' && !useChatStore().isUnanswered(id)
  const isAnnounced = extend?.uploaded !== false || !!extend.url
  return (!hasFailed && isAnnounced) || !!getPendingChatUpload(id)?.accepted
}

const isInTime = ({ timestamp }: Message): boolean => !!timestamp && serverTime() < timestamp + TWO_MINUTES

/** Other users see a message only once its file was uploaded. */
const isWithoutFile = (message: Message): boolean => getChatMediaUploadUiState(message) === 'failed'

/** The server accepts recalls for two minutes. Messages that no other user has seen can always be recalled. */
export const canRecall = (message: Message): boolean =>
  !!message.mine && (!mayBeSent(message) || isWithoutFile(message) || isInTime(message))

/** Replaces a message by a notice and sends the recall to the server, which does not confirm it. */
export function recallMessage(message: Message): void {
  const { id, chatId } = message
  const chatStore = useChatStore()
  const sent = chatStore.getMessage(id, chatId) ?? message
  if (mayBeSent(sent)) {
    const recall = keepRecall(isAccepted(sent) ? { ...sent, localStatus: undefined } : sent)
    if (recall.localStatus === 'failed') void recallIfArrived(recall)
    // Skip late recalls of messages without a file: the server would refuse them, and no other user sees the message.
    else if (isInTime(sent) || !isWithoutFile(sent)) sendRecall(recall)
  }
  // A message that still waits for the connection is not sent any more.
  clearSendingTimeout(id)
  forgetUnsent(id)
  chatStore.backMessage(message)
  if (sent.localStatus) chatStore.notifyComposerSendUnlock(chatId, id)
}

function keepRecall(recall: Message): Message {
  unconfirmed.set(recall.id, recall)
  records.keep(recall.fromId, recall)
  return recall
}

/** Recalls a message that may have been lost, if the server has it: it would refuse the recall of an unknown one. */
async function recallIfArrived(recall: Message): Promise<void> {
  unconfirmed.set(recall.id, recall)
  let arrived: Message | undefined
  try {
    arrived = (await findArrived([recall]))[0]
  } catch {
    // The next connection tries again.
    return
  }
  // Recalled by `confirmRecall` since, or another user has signed in.
  if (unconfirmed.get(recall.id) !== recall) return
  if (arrived && arrived.messageType !== MessageType.BACK) sendRecall(keepRecall(arrived))
  else forgetRecall(recall)
}

function sendRecall(recall: Message): void {
  MessageBuilder.send(SendCode.BACK, recall, {
    key: `${SendCode.BACK} ${recall.id}`,
    // Don't repeat the recall of an unconfirmed message: after a reconnect `resumeRecalls` asks the server for it first.
    isWanted: (writtenAgo = 0) => !recall.localStatus && writtenAgo < DEAD_LINK_MS,
  })
  if (recall.localStatus) return
  const connection = useWsStore()
  const stop = watch(
    () => connection.connected,
    (isConnected, _, onCleanup) => {
      if (!isConnected) return
      const timer = setTimeout(() => {
        stop()
        forgetRecall(recall)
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
      for (const recall of userId ? records.read(userId) : []) {
        if (recall.localStatus) void recallIfArrived(recall)
        else if (!unconfirmed.has(recall.id)) {
          unconfirmed.set(recall.id, recall)
          if (isInTime(recall)) recallMessage(recall)
          else confirmRecall(recall.id)
        }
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
