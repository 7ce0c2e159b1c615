import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import AddFriendModal from './AddFriendModal.vue'

/** Opens the dialog that asks somebody to be friends; `groupId` says in which group the two have met. */
export function addFriend(friendId: string, { groupId }: { groupId?: string } = {}): void {
  mountModalApp(AddFriendModal, { friendId, groupId }, { withRouter: true })
}
