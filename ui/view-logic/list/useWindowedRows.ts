import { useEventListener, useResizeObserver } from '@vueuse/core'
import { computed, type Ref, ref, toRaw } from 'vue'

/** Pixels above and below the rows in sight that are drawn as well. */
const OVERSCAN = 360

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  /** Pixels that every row takes. */
  rowHeight: number
  scroller: Readonly<Ref<HTMLElement | undefined>>
  /** The element around the rows, when other things scroll above them. */
  list?: Readonly<Ref<HTMLElement | null>>
}

/** Of a long list of equally high rows, those in sight; the rest is space above and below. */
export function useWindowedRows<T extends { id: string }>({ items, rowHeight, scroller, list }: Options<T>) {
  const overscan = Math.ceil(OVERSCAN / rowHeight)
  const top = ref(0)
  const height = ref(0)
  /** Pixels from the beginning of the scroller to the first row. */
  function start(): number {
    if (!scroller.value || !list?.value) return 0
    const [outer, inner] = [scroller.value, list.value].map((element) => element.getBoundingClientRect().top)
    return (inner ?? 0) - (outer ?? 0) + scroller.value.scrollTop
  }
  function evaluate(): void {
    const element = scroller.value
    // Out of sight it stays as it was, and so it looks when it comes back.
    if (!element?.clientHeight) return
    top.value = element.scrollTop - start()
    height.value = element.clientHeight
  }
  // The content changes its height with whatever comes and goes above the list.
  useResizeObserver(() => [scroller.value, scroller.value?.firstElementChild as HTMLElement | undefined], evaluate)
  useEventListener(scroller, 'scroll', evaluate, { passive: true })

  const first = computed(() => {
    // A list that got shorter scrolls back by itself, but only after it has been drawn.
    const last = Math.max(0, items.value.length * rowHeight - height.value)
    return Math.max(0, Math.floor(Math.min(top.value, last) / rowHeight) - overscan)
  })
  const count = computed(() => {
    // While the list is still far below, one row is enough: by it the keyboard gets there.
    const room = height.value + Math.min(0, top.value)
    return Math.max(1, Math.ceil(room / rowHeight) + 2 * overscan)
  })

  return {
    rows: computed(() => items.value.slice(first.value, first.value + count.value)),
    style: computed(() => ({
      height: `${items.value.length * rowHeight}px`,
      paddingTop: `${first.value * rowHeight}px`,
      // Two that keep the rows in place would move them twice as far.
      overflowAnchor: 'none' as const,
    })),
    /**
     * Whoever looks further down goes on seeing the same rows, whatever comes and goes above them. Tells whether any of
     * them is still there.
     */
    keepInPlace(now: readonly T[], before: readonly T[]): boolean {
      const element = scroller.value
      // Mostly nobody has scrolled; asking the element would lay out the page for every message.
      if (!element || top.value <= 0) return true
      const place = Math.floor((element.scrollTop - start()) / rowHeight)
      const moves = [0, 1, 2].flatMap((next) => {
        const id = toRaw(before)[place + next]?.id
        const index = toRaw(now).findIndex((item) => item.id === id)
        return index < 0 ? [] : [index - place - next]
      })
      // One of them may itself have been moved, but not two.
      element.scrollTop += (moves.sort((a, b) => a - b)[1] ?? 0) * rowHeight
      evaluate()
      return moves.length > 0
    },
    /** Scrolls a row that is not wholly in sight to the top. */
    reveal(index: number): void {
      const element = scroller.value
      if (!element?.clientHeight || index < 0) return
      // With the first row comes whatever stands above it.
      const offset = index && start() + index * rowHeight
      const isInSight = offset >= element.scrollTop && offset + rowHeight <= element.scrollTop + element.clientHeight
      if (isInSight) return
      element.scrollTop = offset
      evaluate()
    },
  }
}
