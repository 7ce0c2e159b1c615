import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import AddFriendModal from './AddFriendModal.vue'

/** Opens the dialog that sends a friend request. `groupId` is the group in which the user found the person. */
export function addFriend(friendId: string, { groupId }: { groupId?: string } = {}): void {
  mountModalApp(AddFriendModal, { friendId, groupId }, { withRouter: true })
}
