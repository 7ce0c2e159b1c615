import { promiseTimeout } from '@vueuse/core'
import { FriendApi } from '@/api/FriendApi'
import { collectErrorCodeCandidates } from '@/api/TiqApiError'
import { markWsStructuredErrorNotified } from '@/api/ws/closeReason'
import { ChatType, SendCode } from '@/enum'
import { hasText, hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useFriendStore } from '@/store/friendStore'
import { useUserStore } from '@/store/userStore'
import type { WsMessageError } from '@/types'
import { retryOptimisticMessage } from './optimisticSend'

const UNAUTHORIZED_CODES = ['UNAUTHORIZED', 'COMMON_UNAUTHORIZED']
const STRANGER_CODES = ['MSG_STRANGER_NOT_ALLOWED', 'STRANGER_NOT_ALLOWED']
const RECALL_CODES = ['MSG_RECALL_EXPIRED', 'RECALL_EXPIRED']
const MAX_TRACKED_RECOVERIES = 256
const RETRY_DELAY_MS = 400

const hasCode = (error: WsMessageError, codes: readonly string[]): boolean =>
  collectErrorCodeCandidates({ ...error }).some((code) => codes.includes(code))

export const isWsAuthFailure = (error?: WsMessageError): boolean =>
  !!error && (error.originalCode === SendCode.READY || hasCode(error, UNAUTHORIZED_CODES))

/** The translation of the error code, or the server's message. */
export function resolveWsMessageErrorMessage(error?: WsMessageError): string {
  const key = collectErrorCodeCandidates({ ...error })
    .flatMap((code) => [`errors.messageSend.${code}`, `errors.ws.${code}`])
    .find((candidate) => hasText(candidate))
  return (!key && error?.msg?.trim()) || hookTranslate(key ?? 'errors.messageSend.default')
}

/** Shows why a frame was refused and reverts what the client had shown as done. */
export async function handleWsMessageError(
  error: WsMessageError | undefined,
  showError: (text: string) => void,
): Promise<void> {
  const me = useUserStore().user?.id
  if (!error || (await tryRecoverStrangerFriendSend(error))) return
  // Another user may have signed in during the request.
  if (useUserStore().user?.id !== me) return
  if (!error.chatId && !error.chatType) return
  markWsStructuredErrorNotified()
  showError(resolveWsMessageErrorMessage(error))
  notifyRejected(error)
}

function notifyRejected(error: WsMessageError): void {
  const { chatId, messageId } = error
  const refused = error.originalCode ?? (hasCode(error, RECALL_CODES) ? SendCode.BACK : SendCode.MESSAGE)
  const chatStore = useChatStore()
  if (refused === SendCode.BACK) {
    if (messageId) chatStore.undoRecall(messageId)
  } else if (refused === SendCode.MESSAGE && (messageId || chatId)) {
    chatStore.notifySendRejected(chatId, messageId)
  }
}

const recoveries = new Set<string>()

/**
 * The server may refuse a message to a new friend as one to a stranger: sends it once more if the two are friends. Returns
 * false for all other refusals.
 */
async function tryRecoverStrangerFriendSend(error: WsMessageError): Promise<boolean> {
  const chatId = error.chatId?.trim()
  const messageId = error.messageId?.trim()
  if (!isStrangerRefusal(error) || !chatId || !messageId || recoveries.has(messageId)) return false
  if (recoveries.size >= MAX_TRACKED_RECOVERIES) recoveries.clear()
  recoveries.add(messageId)
  if (!(await confirmFriendRelation(chatId))) return false
  await promiseTimeout(RETRY_DELAY_MS)
  const message = useChatStore().getMessage(messageId, chatId)
  if (!message) return false
  void retryOptimisticMessage(message)
  return true
}

function isStrangerRefusal(error: WsMessageError): boolean {
  if ((error.chatType ?? ChatType.FRIEND) !== ChatType.FRIEND) return false
  const text = error.msg?.toLowerCase() ?? ''
  return hasCode(error, STRANGER_CODES) || text.includes('陌生人') || text.includes('stranger')
}

async function confirmFriendRelation(userId: string): Promise<boolean> {
  const friendStore = useFriendStore()
  if (friendStore.isInFriendList(userId)) return true
  try {
    if (!(await FriendApi.isFriend(userId))) return false
    if (!friendStore.isInFriendList(userId)) await friendStore.loadData(true)
  } catch (error) {
    console.error('Friendship not confirmed:', error)
    return friendStore.isInFriendList(userId)
  }
  return true
}
