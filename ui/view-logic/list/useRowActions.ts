import { computed, shallowReactive } from 'vue'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** What the server is asked to do with the rows of a list: one thing at a time for each, since a view shows many. */
export function useRowActions() {
  const busy = shallowReactive(new Set<string>())
  return {
    isBusy: (id: string): boolean => busy.has(id),
    isAnyBusy: computed(() => busy.size > 0),
    /** Tells whether the server has done it; a refusal is shown. */
    async settle(id: string, act: (id: string) => Promise<unknown>, failedKey: string): Promise<boolean> {
      if (!id || busy.has(id)) return false
      busy.add(id)
      try {
        await act(id)
        return true
      } catch (error) {
        console.error('Not settled:', error)
        showApiErrorMessage(error, failedKey)
        return false
      } finally {
        busy.delete(id)
      }
    },
  }
}
