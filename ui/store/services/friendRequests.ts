import { FriendApi } from '@/api/FriendApi'
import { useFriendStore } from '@/store/friendStore'
import { coalesce } from '@/utils/async'

/** Both request lists; what can't be loaded stays as it was. Ten people looked at in a row don't need them ten times. */
export const refreshRequestLists = coalesce(() => {
  const friendStore = useFriendStore()
  return Promise.all([friendStore.loadWaitCheckList(), friendStore.loadSentList()])
})

/** The server says that we are friends. That holds here at once; what the lists know beyond it comes with their loads. */
export function becomeFriends(userId: string): void {
  const friendStore = useFriendStore()
  friendStore.addToFriendList(userId)
  friendStore.removeIncomingRequest(userId)
  friendStore.removeSentRequest(userId)
  friendStore.reload()
  void refreshRequestLists()
}

// These fail when the server refuses, and only then.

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
