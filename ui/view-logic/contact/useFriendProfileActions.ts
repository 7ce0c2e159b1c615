import { computed, shallowReactive } from 'vue'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useFriendStore } from '@/store/friendStore'
import { agreeToRequest, cancelRequest, rejectRequest } from '@/store/services/friendRequests'
import { useUserStore } from '@/store/userStore'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** How somebody stands to me, and so what can be done: "none" without anybody else, "add" for a stranger. */
export type FriendActionMode = 'none' | 'friend' | 'incoming' | 'sent' | 'add'

function resolveActionMode(userId: string | undefined): FriendActionMode {
  const friendStore = useFriendStore()
  if (!userId || userId === useUserStore().user?.id) return 'none'
  if (friendStore.isInFriendList(userId)) return 'friend'
  if (friendStore.hasIncomingRequest(userId)) return 'incoming'
  return friendStore.hasSentRequest(userId) ? 'sent' : 'add'
}

/**
 * Where the user and somebody else stand, and the answers to a friend request between them. It follows the friend store,
 * so that a view changes with whatever the other side does.
 */
export function useFriendProfileActions(userId: () => string | undefined) {
  /** People whose request is being answered: the view may have moved on to somebody else. */
  const busy = shallowReactive(new Set<string>())

  const action = (run: (userId: string) => Promise<void>, doneKey: string, failedKey: string) => async () => {
    const id = userId()
    if (!id || busy.has(id)) return
    busy.add(id)
    try {
      await run(id)
      messageSuccess(hookTranslate(doneKey))
    } catch (error) {
      console.error('Friend request not settled:', error)
      showApiErrorMessage(error, failedKey)
    } finally {
      busy.delete(id)
    }
  }

  return {
    actionMode: computed(() => resolveActionMode(userId())),
    processing: computed(() => busy.has(userId() ?? '')),
    agreeIncoming: action(agreeToRequest, 'friend.userInfo.approveSuccess', 'friend.userInfo.approveError'),
    rejectIncoming: action(rejectRequest, 'friend.userInfo.rejectSuccess', 'friend.userInfo.rejectError'),
    cancelSent: action(cancelRequest, 'friend.userInfo.cancelRequestSuccess', 'friend.userInfo.cancelRequestError'),
  }
}
