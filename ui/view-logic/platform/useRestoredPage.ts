import { useEventListener } from '@vueuse/core'
import { onActivated, type Ref } from 'vue'

/** Restores scroll position and focus when a page inside `KeepAlive` is shown again. */
export function useRestoredPage(page: Readonly<Ref<HTMLElement | null>>): void {
  let top = 0
  let focused: HTMLElement | undefined
  useEventListener(page, 'scroll', () => {
    top = page.value?.scrollTop ?? 0
  })
  useEventListener(page, 'focusin', ({ target }) => {
    if (target instanceof HTMLElement) focused = target
  })
  onActivated(() => {
    if (page.value) page.value.scrollTop = top
    // Keep the focus on a link that led here.
    if (document.activeElement === document.body) focused?.focus({ preventScroll: true })
  })
}
