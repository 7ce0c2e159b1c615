/*
 * Sends a friend request, turns the outcome into a toast and tells the dialog whether it can
 * close. A result goes through handleResult and an error through the catch block of send. Both
 * consult the reloaded list of sent requests when the request may already be pending, and
 * isSending stays set until that is finished.
 */
import { ref } from 'vue'
import { FriendApi } from '@/api/FriendApi'
import { whileSignedIn } from '@/api/session'
import { extractApiError, isErrorCode } from '@/api/TiqApiError'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useFriendStore } from '@/store/friendStore'
import { becomeFriends } from '@/store/services/friendRequests'
import { useUserStore } from '@/store/userStore'
import type { AddFriendResult, FriendStatus } from '@/types'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** Texts for results that come without a message. */
const RESULT_TEXTS: Record<FriendStatus, string> = {
  SUCCESS: 'friend.userInfo.approveSuccess',
  ALREADY_FRIEND: 'friend.userInfo.approveSuccess',
  ALREADY_REQUEST: 'errors.api.CONFLICT',
  NOT_ALLOW_FRIEND: 'errors.api.FORBIDDEN',
  GROUP_PROHIBIT_FRIEND: 'errors.api.FORBIDDEN',
  WAIT_CHECK: 'friend.add.pendingApproval',
}

/** Another change between the two people is being processed. */
const CONFLICT_CODES = ['CONFLICT', 'COMMON_CONFLICT', 'FRIEND_MUTATION_BUSY']

/**
 * Takes a plain code or an object with a name: " SUCCESS " and { name: "SUCCESS" } both give
 * "SUCCESS", and null or undefined gives an empty string.
 */
export function normalizeAddFriendResultCode(code: unknown): string {
  const text = typeof code === 'object' && code !== null && 'name' in code ? code.name : code
  return String(text ?? '').trim()
}

export const isAddFriendResultCode = (result: AddFriendResult, code: FriendStatus): boolean =>
  normalizeAddFriendResultCode(result.code) === code

/**
 * Taken from the text table, so a status that has a text is also one that handleResult recognises.
 */
const STATUSES = Object.keys(RESULT_TEXTS) as FriendStatus[]

/**
 * Either sign is enough: the status 409, or one of the conflict codes in the error's data.
 */
function isConflict(error: unknown): boolean {
  const apiError = extractApiError(error)
  return apiError?.code === 409 || isErrorCode(apiError?.data, ...CONFLICT_CODES)
}

/** Sends a friend request and shows the result. */
export function useAddFriend({ friendId, groupId }: { friendId: string; groupId?: string }) {
  const friendStore = useFriendStore()
  const isSending = ref(false)

  /** Reloads the pending requests. */
  async function syncPendingRequestState(): Promise<void> {
    // The lists load one after the other, and a rejection of the first skips the second and
    // reaches the caller.
    await whileSignedIn(friendStore.loadSentListWithRetry())
    await friendStore.loadWaitCheckList()
  }

  /** Returns true, and shows a warning, if the user's own request is pending. */
  async function showPendingApprovalIfNeeded(): Promise<boolean> {
    await syncPendingRequestState()
    const isPending = friendStore.hasSentRequest(friendId)
    if (isPending) messageWarning(hookTranslate('friend.add.pendingApproval'))
    return isPending
  }

  /** Returns true if there is nothing left to request. */
  async function handleResult(result: AddFriendResult): Promise<boolean> {
    const status = STATUSES.find((code) => isAddFriendResultCode(result, code))
    if (!status) {
      messageError(hookTranslate('friend.add.errors.unknown'))
      return false
    }
    // A blank message counts as missing, so the text of the status takes its place.
    const text = result.msg?.trim() || hookTranslate(RESULT_TEXTS[status])
    if (status === 'WAIT_CHECK' || status === 'ALREADY_REQUEST') {
      // The server's text appears only if the reloaded list lacks the request; otherwise the
      // pending warning has already been shown.
      if (!(await showPendingApprovalIfNeeded())) messageWarning(text)
      return false
    }
    if (status === 'SUCCESS') messageSuccess(text)
    else messageWarning(text)
    // Someone who is already a friend gets the same local update as a new one, although the toast
    // is a warning.
    if (status === 'SUCCESS' || status === 'ALREADY_FRIEND') becomeFriends(friendId)
    return true
  }

  return {
    isSending,
    /** Returns true if the dialog can close. */
    async send(message: string): Promise<boolean> {
      if (isSending.value) return false
      // Set before the first await, so a second click returns false without sending another
      // request.
      isSending.value = true
      try {
        const userId = useUserStore().user?.id ?? ''
        // The inner await keeps a failure of handleResult inside this try and holds isSending
        // until the result has been dealt with.
        return await handleResult(await FriendApi.add({ friendId, userId, message, groupId }))
      } catch (error) {
        console.error('Friend request not sent:', error)
        // A conflict can mean that the request already exists, so the pending list is checked
        // before an error is shown.
        if (!isConflict(error)) showApiErrorMessage(error, 'friend.add.errors.unknown')
        else if (!(await showPendingApprovalIfNeeded())) showApiErrorMessage(error, 'errors.api.CONFLICT')
        return false
      } finally {
        isSending.value = false
      }
    },
  }
}
