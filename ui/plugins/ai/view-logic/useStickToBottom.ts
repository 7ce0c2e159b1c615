import { useEventListener, useResizeObserver } from '@vueuse/core'
import type { Ref } from 'vue'

const NEAR_PX = 40

/** Keeps the end of a growing list in sight, but leaves whoever has scrolled up where they read. */
export function useFollowedEnd(scroller: Readonly<Ref<HTMLElement | null>>, list: Readonly<Ref<HTMLElement | null>>) {
  let isFollowing = true
  let lastTop = 0

  function follow(): void {
    isFollowing = true
    scroller.value?.scrollTo({ top: scroller.value.scrollHeight })
    // The reader may move upwards before this is told as a scroll.
    lastTop = scroller.value?.scrollTop ?? 0
  }

  useEventListener(
    scroller,
    'scroll',
    () => {
      const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = scroller.value ?? {}
      const isNear = scrollHeight - scrollTop - clientHeight <= NEAR_PX
      // What has grown meanwhile is no reason to stop: only its reader moves upwards.
      isFollowing = isNear || (isFollowing && scrollTop >= lastTop)
      lastTop = scrollTop
    },
    { passive: true },
  )
  useResizeObserver([scroller, list], () => isFollowing && follow())

  return { follow }
}
