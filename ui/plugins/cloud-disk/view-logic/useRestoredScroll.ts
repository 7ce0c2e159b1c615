import { type Ref, watch } from 'vue'
import type { CloudDiskBreadcrumbItem } from '../types'

interface Options {
  scroller: Readonly<Ref<HTMLElement | undefined>>
  path: () => readonly CloudDiskBreadcrumbItem[]
  /** Another one for every other list, and none while it loads. */
  listKey: () => string | undefined
}

/** Another list begins at its top, and one that the user comes back to where they left it. */
export function useRestoredScroll({ scroller, path, listKey }: Options): void {
  const left = new Map<string | undefined, number>()
  let shownPath = path()

  watch(path, (_, before) => {
    // The old rows still stand.
    left.set(before.at(-1)?.id, scroller.value?.scrollTop ?? 0)
  })

  function arrive(element: HTMLElement): void {
    const isBack = path().length < shownPath.length
    shownPath = path()
    element.scrollTop = isBack ? (left.get(shownPath.at(-1)?.id) ?? 0) : 0
    // Only when the row that had the keyboard is gone.
    if (document.activeElement !== document.body) return
    const row = element.querySelector<HTMLElement>('[data-id]') ?? element
    row.focus({ preventScroll: true })
  }

  watch(listKey, (key) => key && scroller.value && arrive(scroller.value), { flush: 'post' })
}
