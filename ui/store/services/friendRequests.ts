import { FriendApi } from '@/api/FriendApi'
import { useFriendStore } from '@/store/friendStore'
import { coalesce } from '@/utils/async'

/** Reloads both request lists. Coalesced, as every opened profile calls it. */
export const refreshRequestLists = coalesce(() => {
  const friendStore = useFriendStore()
  return Promise.all([friendStore.loadWaitCheckList(), friendStore.loadSentList()])
})

/** Adds a new friend to the stores at once, then reloads the lists for the details. */
export function becomeFriends(userId: string): void {
  const friendStore = useFriendStore()
  friendStore.addToFriendList(userId)
  friendStore.removeIncomingRequest(userId)
  friendStore.removeSentRequest(userId)
  friendStore.reload()
  void refreshRequestLists()
}

// The following functions reject only if the server refuses.

export async function agreeToRequest(applicantId: string): Promise<void> {
  await FriendApi.agree(applicantId)
  becomeFriends(applicantId)
}

export async function rejectRequest(applicantId: string): Promise<void> {
  await FriendApi.reject(applicantId)
  const friendStore = useFriendStore()
  friendStore.removeIncomingRequest(applicantId)
  friendStore.reload()
  void refreshRequestLists()
}

export async function cancelRequest(targetId: string): Promise<void> {
  await FriendApi.cancel(targetId)
  useFriendStore().removeSentRequest(targetId)
  void refreshRequestLists()
}
