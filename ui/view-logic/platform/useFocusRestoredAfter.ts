import { type Ref, watch } from 'vue'

/** Controls that are disabled while something runs lose the keyboard. Afterwards it is back where it was. */
export function useFocusRestoredAfter(isRunning: Ref<boolean>): void {
  let left: Element | null = null
  const remember = (runs: boolean): void => {
    if (runs) left = document.activeElement
  }
  const giveBack = (runs: boolean): void => {
    if (!runs && document.activeElement === document.body && left instanceof HTMLElement) left.focus()
  }
  // Before the controls are disabled, and once they are enabled again.
  watch(isRunning, remember, { flush: 'sync' })
  watch(isRunning, giveBack, { flush: 'post' })
}
