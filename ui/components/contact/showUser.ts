import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import UserModal from './UserModal.vue'

interface UserCardOptions {
  /** Set if the group forbids friend requests between its members. */
  disableAddFriend?: boolean
  /** Shows the person's nickname in this group. */
  groupId?: string
}

/** The card that is still loading and not visible yet. */
let opening: { userId: string; close: () => void } | undefined

/** Opens a user's card. A call for another user cancels a card that is still loading. */
export function showUser(
  userId: string,
  showSend = false,
  { disableAddFriend = false, groupId }: UserCardOptions = {},
): void {
  if (!userId || opening?.userId === userId) return
  opening?.close()
  const own = { userId, close: () => {} }
  const settle = (): void => {
    if (opening === own) opening = undefined
  }
  opening = own
  own.close = mountModalApp(
    UserModal,
    { userId, showSend, disableAddFriend, groupId, onOpen: settle },
    { withRouter: true, onClosed: settle },
  )
}
