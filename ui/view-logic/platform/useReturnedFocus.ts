import { nextTick, type Ref, watch } from 'vue'

/** Controls that are disabled while something runs lose the keyboard. Afterwards it is back where it was. */
export function useReturnedFocus(isRunning: Ref<boolean>): void {
  let left: Element | null = null
  watch(
    isRunning,
    async (runs) => {
      if (runs) {
        left = document.activeElement
        return
      }
      await nextTick()
      const { activeElement, body } = document
      if (activeElement === body && left instanceof HTMLElement) left.focus()
    },
    // Before the controls are disabled.
    { flush: 'sync' },
  )
}
