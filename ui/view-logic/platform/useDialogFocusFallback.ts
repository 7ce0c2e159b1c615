import { useMutationObserver } from '@vueuse/core'
import type { Ref } from 'vue'

/**
 * Focuses the dialog if its focused control is removed or disabled. Otherwise the next Tab would lead to the page behind
 * the dialog.
 */
export function useDialogFocusFallback(dialog: Ref<HTMLElement | null | undefined>, isOpen: Ref<boolean>): void {
  useMutationObserver(
    dialog,
    () =>
      // During a click into another field no element has the focus for a moment.
      setTimeout(() => {
        const { activeElement, body } = document
        const isLost = activeElement === body || activeElement?.matches(':disabled')
        if (isOpen.value && isLost) dialog.value?.focus()
      }),
    { subtree: true, childList: true, attributeFilter: ['disabled'] },
  )
}
