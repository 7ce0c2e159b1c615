import { computed } from 'vue'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useFriendStore } from '@/store/friendStore'
import { agreeToRequest, cancelRequest, rejectRequest } from '@/store/services/friendRequests'
import { useUserStore } from '@/store/userStore'
import { useRowActions } from '@/view-logic/list/useRowActions'

/** Decides which actions a profile offers: "none" for the user, "add" for a stranger. */
export type FriendActionMode = 'none' | 'friend' | 'incoming' | 'sent' | 'add'

function resolveActionMode(userId: string | undefined): FriendActionMode {
  const friendStore = useFriendStore()
  const isUnknown = friendStore.isLoading && !friendStore.hasLoaded
  if (!userId || userId === useUserStore().user?.id || isUnknown) return 'none'
  if (friendStore.isInFriendList(userId)) return 'friend'
  if (friendStore.hasIncomingRequest(userId)) return 'incoming'
  return friendStore.hasSentRequest(userId) ? 'sent' : 'add'
}

/** The relation between the user and a person, as the friend store has it, and the answers to a request between them. */
export function useFriendProfileActions(userId: () => string | undefined) {
  const { isBusy, settle } = useRowActions()
  const action = (answer: (userId: string) => Promise<void>, doneKey: string, failedKey: string) => async () => {
    if (await settle(userId() ?? '', answer, failedKey)) messageSuccess(hookTranslate(doneKey))
  }

  return {
    actionMode: computed(() => resolveActionMode(userId())),
    processing: computed(() => isBusy(userId() ?? '')),
    agreeIncoming: action(agreeToRequest, 'friend.userInfo.approveSuccess', 'friend.userInfo.approveError'),
    rejectIncoming: action(rejectRequest, 'friend.userInfo.rejectSuccess', 'friend.userInfo.rejectError'),
    cancelSent: action(cancelRequest, 'friend.userInfo.cancelRequestSuccess', 'friend.userInfo.cancelRequestError'),
  }
}
