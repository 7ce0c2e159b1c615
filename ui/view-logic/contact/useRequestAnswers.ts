import { shallowReactive } from 'vue'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** Answers to friend requests: one at a time for each person, since a view shows many or moves on to somebody else. */
export function useRequestAnswers() {
  const busy = shallowReactive(new Set<string>())
  return {
    isBusy: (userId: string): boolean => busy.has(userId),
    /** Tells whether the server has accepted the answer; a refusal is shown. */
    async settle(userId: string, answer: (userId: string) => Promise<void>, failedKey: string): Promise<boolean> {
      if (!userId || busy.has(userId)) return false
      busy.add(userId)
      try {
        await answer(userId)
        return true
      } catch (error) {
        console.error('Friend request not settled:', error)
        showApiErrorMessage(error, failedKey)
        return false
      } finally {
        busy.delete(userId)
      }
    },
  }
}
