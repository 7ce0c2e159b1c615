/*
 * Offers accepting, refusing and cancelling for rows of friend requests. The three share one
 * settle and its busy state, and onSettled runs only after an answer went through, so a failure
 * does not trigger it.
 */
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { agreeToRequest, cancelRequest, rejectRequest } from '@/store/services/friendRequests'
import { useRowActions } from '@/view-logic/list/useRowActions'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

/** Answers friend requests in a list. There is no success message: the row disappears. */
export function usePendingRequests(onSettled: () => void) {
  const { isBusy, settle } = useRowActions()

  async function agree(applicantId: string): Promise<void> {
    if (await settle(applicantId, agreeToRequest, 'friend.validate.approveError')) onSettled()
  }

  async function refuse(applicantId: string): Promise<void> {
    if (await settle(applicantId, rejectRequest, 'friend.validate.rejectError')) onSettled()
  }

  async function cancelSent(targetId: string): Promise<void> {
    const question = {
      text: hookTranslate('friend.validate.sent.cancelConfirm'),
      title: hookTranslate('friend.validate.sent.cancelTitle'),
    }
    // A declined question ends here, before the row becomes busy or anything is sent.
    if (!(await askToConfirm(question))) return
    if (!(await settle(targetId, cancelRequest, 'friend.userInfo.cancelRequestError'))) return
    // Cancelling is the one action here that confirms its success with a toast, shown before
    // onSettled runs.
    messageSuccess(hookTranslate('friend.validate.sent.cancelSuccess'))
    onSettled()
  }

  return { isBusy, agree, refuse, cancelSent }
}
