/*
 * Removes a friend on the server first and changes the friend store only afterwards, so a real
 * failure leaves the list as it was. A refusal because the friendship has already ended counts as
 * done and differs only in its toast.
 */
import { FriendApi } from '@/api/FriendApi'
import { extractApiError } from '@/api/TiqApiError'
import { messageInfo, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useFriendStore } from '@/store/friendStore'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** The server's message when the friendship has already ended. */
const NOT_FRIEND_HINTS = ['不是你的好友', 'not your friend']

/**
 * The message is lower-cased and searched for a hint, so "Sorry, she is NOT your friend any more."
 * matches. Without an API error the text is empty and nothing matches.
 */
function isAlreadyNotFriendError(error: unknown): boolean {
  const message = extractApiError(error)?.msg.trim().toLowerCase() ?? ''
  return NOT_FRIEND_HINTS.some((hint) => message.includes(hint))
}

/** Ends a friendship. Returns true if the two are no longer friends. */
export async function deleteFriendWithRefresh(friendId: string): Promise<boolean> {
  let isNews = true
  try {
    await FriendApi.remove(friendId)
  } catch (error) {
    if (!isAlreadyNotFriendError(error)) {
      console.error('Friend not removed:', error)
      showApiErrorMessage(error, 'friend.userInfo.deleteFailed')
      return false
    }
    isNews = false
  }
  const friendStore = useFriendStore()
  // The entry goes at once, because the reload below is not awaited and the list must be right
  // even if that reload fails.
  friendStore.removeFromFriendList(friendId)
  friendStore.reload()
  if (isNews) messageSuccess(hookTranslate('friend.userInfo.deleteSuccess'))
  else messageInfo(hookTranslate('friend.userInfo.deleteAlreadyRemoved'))
  return true
}

export async function confirmAndDeleteFriend(friendId: string): Promise<void> {
  const question = {
    text: hookTranslate('friend.contextMenu.deleteConfirm'),
    title: hookTranslate('friend.contextMenu.title'),
  }
  if (await askToConfirm(question)) await deleteFriendWithRefresh(friendId)
}
