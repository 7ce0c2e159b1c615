import { useEventListener, useResizeObserver } from '@vueuse/core'
import type { Ref } from 'vue'

const NEAR_PX = 40

/** Keeps a growing list scrolled to its end, unless the user has scrolled up. */
export function useStickToBottom(scroller: Readonly<Ref<HTMLElement | null>>, list: Readonly<Ref<HTMLElement | null>>) {
  let isFollowing = true
  let lastTop = 0

  function scrollToBottom(): void {
    isFollowing = true
    scroller.value?.scrollTo({ top: scroller.value.scrollHeight })
    // The user may scroll up before the event of this scroll arrives.
    lastTop = scroller.value?.scrollTop ?? 0
  }

  useEventListener(
    scroller,
    'scroll',
    () => {
      const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = scroller.value ?? {}
      const isNear = scrollHeight - scrollTop - clientHeight <= NEAR_PX
      // Growth alone increases the distance to the end: only stop if the position moved up.
      isFollowing = isNear || (isFollowing && scrollTop >= lastTop)
      lastTop = scrollTop
    },
    { passive: true },
  )
  useResizeObserver([scroller, list], () => isFollowing && scrollToBottom())

  return { scrollToBottom }
}
