import { useEventListener, useResizeObserver } from '@vueuse/core'
import { computed, type Ref, ref, toRaw } from 'vue'

/** Pixels rendered above and below the visible rows. */
const OVERSCAN = 360

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  /** The height of every row in pixels. */
  rowHeight: number
  scroller: Readonly<Ref<HTMLElement | undefined>>
  /** The element around the rows, needed if other content is above them in the scroller. */
  list?: Readonly<Ref<HTMLElement | null>>
}

/** Renders only the visible rows of a long list. Padding takes the place of the others. */
export function useWindowedRows<T extends { id: string }>({ items, rowHeight, scroller, list }: Options<T>) {
  const overscan = Math.ceil(OVERSCAN / rowHeight)
  const top = ref(0)
  const height = ref(0)
  /** Distance in pixels from the top of the scrolled content to the first row. */
  function getListOffset(): number {
    if (!scroller.value || !list?.value) return 0
    const [outer, inner] = [scroller.value, list.value].map((element) => element.getBoundingClientRect().top)
    return (inner ?? 0) - (outer ?? 0) + scroller.value.scrollTop
  }
  function measure(): void {
    const element = scroller.value
    // A hidden list keeps its position.
    if (!element?.clientHeight) return
    top.value = element.scrollTop - getListOffset()
    height.value = element.clientHeight
  }
  // Content above the list can change its height.
  useResizeObserver(() => [scroller.value, scroller.value?.firstElementChild as HTMLElement | undefined], measure)
  useEventListener(scroller, 'scroll', measure, { passive: true })

  const first = computed(() => {
    // The browser corrects the position of a shortened list only after the render.
    const last = Math.max(0, items.value.length * rowHeight - height.value)
    return Math.max(0, Math.floor(Math.min(top.value, last) / rowHeight) - overscan)
  })
  const count = computed(() => {
    // Render one row while the list is below the visible area, so that Tab can reach it.
    const room = height.value + Math.min(0, top.value)
    return Math.max(1, Math.ceil(room / rowHeight) + 2 * overscan)
  })

  return {
    rows: computed(() => items.value.slice(first.value, first.value + count.value)),
    style: computed(() => ({
      height: `${items.value.length * rowHeight}px`,
      paddingTop: `${first.value * rowHeight}px`,
      // Turn off the browser's scroll anchoring: `keepInPlace` already corrects the position.
      overflowAnchor: 'none' as const,
    })),
    /**
     * Keeps the visible rows in place when rows above them are added or removed. Returns false if none of them is left.
     */
    keepInPlace(now: readonly T[], before: readonly T[]): boolean {
      const element = scroller.value
      // Not scrolled: return before reading the element, which forces a layout.
      if (!element || top.value <= 0) return true
      const place = Math.floor((element.scrollTop - getListOffset()) / rowHeight)
      const shifts = [0, 1, 2].flatMap((next) => {
        const id = toRaw(before)[place + next]?.id
        const index = toRaw(now).findIndex((item) => item.id === id)
        return index < 0 ? [] : [index - place - next]
      })
      // The median of three rows: one of them may have moved itself.
      element.scrollTop += (shifts.sort((a, b) => a - b)[1] ?? 0) * rowHeight
      measure()
      return shifts.length > 0
    },
    /** Scrolls a row to the top unless it is fully visible. */
    reveal(index: number): void {
      const element = scroller.value
      if (!element?.clientHeight || index < 0) return
      // For the first row, scroll to the very top, including the content above the list.
      const offset = index && getListOffset() + index * rowHeight
      const isInSight = offset >= element.scrollTop && offset + rowHeight <= element.scrollTop + element.clientHeight
      if (isInSight) return
      element.scrollTop = offset
      measure()
    },
  }
}
