import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import UserModal from './UserModal.vue'

interface UserCardOptions {
  /** Members of the group that the card is opened from may not befriend each other. */
  disableAddFriend?: boolean
  /** Calls the user as this group does. */
  groupId?: string
}

/** The card that is still loading and shows nothing yet. */
let opening: { userId: string; close: () => void } | undefined

/** Opens the card of a user. Of several asked for while none shows, the last one opens, and it opens once. */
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
