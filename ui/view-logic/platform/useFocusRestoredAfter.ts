import { type Ref, watch } from 'vue'

/** Restores the focus that a control loses while it is disabled during an operation. */
export function useFocusRestoredAfter(isRunning: Ref<boolean>): void {
  let previous: Element | null = null
  const remember = (runs: boolean): void => {
    if (runs) previous = document.activeElement
  }
  const restore = (runs: boolean): void => {
    if (!runs && document.activeElement === document.body && previous instanceof HTMLElement) previous.focus()
  }
  // Before the controls are disabled, and once they are enabled again.
  watch(isRunning, remember, { flush: 'sync' })
  watch(isRunning, restore, { flush: 'post' })
}
