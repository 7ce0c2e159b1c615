import { useMutationObserver } from '@vueuse/core'
import type { Ref } from 'vue'

/**
 * A button that goes away or is disabled drops the keyboard, and the next Tab leads to the page behind the dialog. The
 * dialog itself picks it up.
 */
export function useDialogFocusFallback(dialog: Ref<HTMLElement | null | undefined>, isOpen: Ref<boolean>): void {
  useMutationObserver(
    dialog,
    () => {
      const { activeElement, body } = document
      const isDropped = activeElement === body || activeElement?.matches(':disabled')
      if (isOpen.value && isDropped) dialog.value?.focus()
    },
    { subtree: true, childList: true, attributeFilter: ['disabled'] },
  )
}
