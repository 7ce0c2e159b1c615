import {
  computed,
  type MaybeRefOrGetter,
  onUpdated,
  ref,
  shallowReactive,
  shallowRef,
  toValue,
  triggerRef,
  watch,
} from 'vue'
import { CHAT_MESSAGE_SCROLL_OFFSET } from '@/utils/messageListBridge'
import { type ChatMessageRowItem, estimateChatMessageRowHeight } from './messageRows'

const CHAT_MESSAGE_VIRTUAL_THRESHOLD = 80
const CHAT_MESSAGE_VIRTUAL_OVERSCAN = 8
/** The reader counts as being at the end if the distance is below this. */
export const BOTTOM_THRESHOLD_PX = 80

interface Layout {
  rows: readonly ChatMessageRowItem[]
  places: ReadonlyMap<string, number>
  /** The top of each row. */
  tops: readonly number[]
  end: number
}

const rowAt = ({ tops }: Layout, y: number): number =>
  Math.max(
    0,
    tops.findLastIndex((top) => top <= y),
  )

/**
 * A virtual list of messages: only rows near the visible part are rendered. Row heights are estimated until a row has
 * been rendered, and change when pictures load. After each change the scroll position is corrected before the next
 * paint: a reader at the end stays at the end. Otherwise the row in the middle of the view, or the one that was
 * scrolled to, stays where it is.
 */
export function useChatMessageVirtualList(
  rows: MaybeRefOrGetter<readonly ChatMessageRowItem[]>,
  /** Keys of rows that must stay rendered. */
  kept: () => readonly string[] = () => [],
) {
  const container = shallowRef<HTMLElement>()
  // A shallow ref: making thousands of entries reactive would take longer than the layout.
  const heights = shallowRef(new Map<string, number>())
  // A list starts at its end, whose position isn't known yet.
  const view = shallowReactive({ top: Number.POSITIVE_INFINITY, height: 0 })
  let scrolledTo: string | undefined
  /** True while the user scrolls up: new messages must not pull the list down again. */
  let isScrollingUp = false
  /** The element hasn't reached `view.top` yet, because its content is not fully rendered. */
  let needsScroll = false
  /** The top of the list in the window. When a banner moves it, the messages must stay where they are. */
  let listTop = 0

  const places = computed(() => new Map(toValue(rows).map(({ key }, place) => [key, place])))
  const layout = computed<Layout>(() => {
    let end = 0
    const list = toValue(rows)
    const measured = heights.value
    const tops = list.map((row) => {
      const top = end
      end += measured.get(row.key) ?? estimateChatMessageRowHeight(row)
      return top
    })
    return { rows: list, places: places.value, tops, end }
  })

  /** The layout to which `view` refers. */
  let appliedLayout = layout.value

  const enabled = computed(() => layout.value.rows.length >= CHAT_MESSAGE_VIRTUAL_THRESHOLD)

  // Render the visible rows first and the others frame by frame, so that a chat opens quickly.
  const renderedAround = ref(0)
  const overscan = computed(() =>
    enabled.value ? Math.min(renderedAround.value, CHAT_MESSAGE_VIRTUAL_OVERSCAN) : renderedAround.value,
  )
  const afterFrame = (step: () => void): number => requestAnimationFrame(() => setTimeout(step))
  function renderMore(): void {
    renderedAround.value += CHAT_MESSAGE_VIRTUAL_OVERSCAN
    if (enabled.value || renderedAround.value >= layout.value.rows.length)
      renderedAround.value = Number.POSITIVE_INFINITY
    else afterFrame(renderMore)
  }
  watch(
    () => layout.value.rows.length > 0,
    (hasRows) => hasRows && !renderedAround.value && afterFrame(renderMore),
    { immediate: true },
  )

  const first = computed(() => Math.max(0, rowAt(layout.value, view.top) - overscan.value))
  const last = computed(() => rowAt(layout.value, view.top + view.height) + overscan.value)

  const isNear = (place: number): boolean => place >= first.value && place <= last.value
  const list = computed(() => {
    const all = layout.value.rows
    const keys = new Set(kept())
    if (!keys.size) return all.slice(first.value, last.value + 1)
    return all.filter(({ key }, place) => isNear(place) || keys.has(key))
  })

  function moveTo(top: number): void {
    const place = Math.max(0, Math.min(top, appliedLayout.end - view.height))
    if (place === view.top) return
    view.top = place
    needsScroll = true
  }

  function applyScroll(): void {
    const element = container.value
    if (!element || !needsScroll) return
    element.scrollTop = view.top
    needsScroll = Math.abs(element.scrollTop - view.top) >= 1
  }

  const isAtEnd = (): boolean => !isScrollingUp && appliedLayout.end - view.top - view.height <= BOTTOM_THRESHOLD_PX

  function topAfterChange(now: Layout, before: Layout): number {
    if (isAtEnd()) {
      if (now.rows.at(-1)?.key !== before.rows.at(-1)?.key) return now.end
      if (!scrolledTo) return view.top + now.end - before.end
    }
    const seen = before.places.get(scrolledTo ?? '') ?? rowAt(before, view.top + view.height / 2)
    const kept = before.rows.slice(seen).find(({ key }) => now.places.has(key))
    if (!kept) return now.end
    const topIn = ({ tops, places }: Layout): number => tops[places.get(kept.key) ?? 0] ?? 0
    return view.top + topIn(now) - topIn(before)
  }

  function dropOldHeights({ places }: Layout): void {
    for (const key of heights.value.keys()) if (!places.has(key)) heights.value.delete(key)
  }

  function applyLayout(): void {
    const now = layout.value
    if (now === appliedLayout) return
    const top = topAfterChange(now, appliedLayout)
    if (now.places !== appliedLayout.places) dropOldHeights(now)
    appliedLayout = now
    moveTo(top)
  }
  watch(layout, applyLayout)
  onUpdated(applyScroll)

  function resize(element: HTMLElement): void {
    applyLayout()
    const below = isAtEnd() ? appliedLayout.end - view.top - view.height : undefined
    const { top } = element.getBoundingClientRect()
    view.height = element.clientHeight
    moveTo(below === undefined ? view.top + top - listTop : appliedLayout.end - view.height - below)
    listTop = top
    applyScroll()
  }
  watch(
    container,
    (element, _, onCleanup) => {
      if (!element) return
      const observer = new ResizeObserver(() => resize(element))
      observer.observe(element)
      onCleanup(() => observer.disconnect())
      resize(element)
    },
    { flush: 'post' },
  )

  function onScroll(): void {
    const element = container.value
    if (!element) return
    // The browser scrolls when the list grows. That isn't the user scrolling up.
    if (element.clientHeight !== view.height) resize(element)
    const top = element.scrollTop
    // Ignore the event of our own scrolling. The browser rounds the position.
    if (Math.abs(top - view.top) < 1) return
    isScrollingUp = top < view.top
    scrolledTo = undefined
    view.top = top
  }

  function scrollToBottom(): void {
    applyLayout()
    isScrollingUp = false
    scrolledTo = undefined
    moveTo(appliedLayout.end)
    applyScroll()
  }

  function scrollToMessageId(messageId: string): void {
    applyLayout()
    const top = appliedLayout.tops[appliedLayout.places.get(messageId) ?? -1]
    if (top === undefined) return
    scrolledTo = messageId
    moveTo(top - CHAT_MESSAGE_SCROLL_OFFSET)
    applyScroll()
  }

  return {
    /** The rows to render. */
    list,
    /** Positions a row that is rendered although it is far from the visible part. */
    styleOf({ key }: ChatMessageRowItem) {
      const { places, tops } = layout.value
      const place = places.get(key) ?? 0
      return isNear(place) ? undefined : { position: 'absolute' as const, insetInline: 0, top: `${tops[place]}px` }
    },
    containerProps: {
      ref: (element: unknown): void => {
        container.value = element instanceof HTMLElement ? element : undefined
      },
      onScroll,
      onScrollend: (): void => {
        isScrollingUp = false
      },
      style: { overflowAnchor: 'none', overflowY: 'scroll' } as const,
    },
    wrapperProps: computed(() => ({
      style: {
        boxSizing: 'border-box' as const,
        height: `${layout.value.end}px`,
        paddingTop: `${layout.value.tops[first.value] ?? 0}px`,
      },
    })),
    registerRowHeight(rowKey: string, height: number): void {
      if (height <= 0 || height === heights.value.get(rowKey)) return
      heights.value.set(rowKey, height)
      triggerRef(heights)
    },
    scrollToBottom,
    scrollToMessageId,
  }
}
