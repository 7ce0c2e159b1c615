import { type Ref, watch } from 'vue'
import type { CloudDiskBreadcrumbItem } from '../types'

interface Options {
  scroller: Readonly<Ref<HTMLElement | undefined>>
  path: () => readonly CloudDiskBreadcrumbItem[]
  /** Identifies the list; undefined while it loads. */
  listKey: () => string | undefined
}

/** Restores the scroll position when the user returns to a parent folder; other lists start at the top. */
export function useRestoredScroll({ scroller, path, listKey }: Options): void {
  const scrollTops = new Map<string | undefined, number>()
  let shownPath = path()

  watch(path, (_, previous) => {
    // The rows of the previous folder are still rendered here.
    scrollTops.set(previous.at(-1)?.id, scroller.value?.scrollTop ?? 0)
  })

  function restore(element: HTMLElement): void {
    const isBack = path().length < shownPath.length
    shownPath = path()
    element.scrollTop = isBack ? (scrollTops.get(shownPath.at(-1)?.id) ?? 0) : 0
    // Move the focus only if the focused row was removed.
    if (document.activeElement !== document.body) return
    const row = element.querySelector<HTMLElement>('[data-id]') ?? element
    row.focus({ preventScroll: true })
  }

  watch(listKey, (key) => key && scroller.value && restore(scroller.value), { flush: 'post' })
}
