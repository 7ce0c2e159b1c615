import { shallowReactive } from 'vue'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** Answers to requests: one at a time for each, since a view shows many or moves on to another. */
export function useRequestAnswers() {
  const busy = shallowReactive(new Set<string>())
  return {
    isBusy: (id: string): boolean => busy.has(id),
    /** Tells whether the server has accepted the answer; a refusal is shown. */
    async settle(id: string, answer: (id: string) => Promise<unknown>, failedKey: string): Promise<boolean> {
      if (!id || busy.has(id)) return false
      busy.add(id)
      try {
        await answer(id)
        return true
      } catch (error) {
        console.error('Request not settled:', error)
        showApiErrorMessage(error, failedKey)
        return false
      } finally {
        busy.delete(id)
      }
    },
  }
}
