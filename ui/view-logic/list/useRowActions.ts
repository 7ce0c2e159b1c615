import { computed, shallowReactive } from 'vue'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** Server requests for the rows of a list: one at a time for each row. */
export function useRowActions() {
  const busy = shallowReactive(new Set<string>())
  return {
    isBusy: (id: string): boolean => busy.has(id),
    isAnyBusy: computed(() => busy.size > 0),
    /** Returns true if the server accepted the request. Shows the error if not. */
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
