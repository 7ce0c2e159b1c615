import { useEventListener } from '@vueuse/core'
import { onActivated, type Ref } from 'vue'

/** A page that is kept while others are shown comes back as it was left: scrolled, and with the keyboard in its place. */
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
    // Whoever has come by a link goes on from there.
    if (document.activeElement === document.body) focused?.focus({ preventScroll: true })
  })
}
