import { useResizeObserver } from '@vueuse/core'
import { computed, nextTick, onScopeDispose, type Ref, shallowReactive } from 'vue'
import { moveFocusToFront } from './focusInFront'

/** The narrowest page that can be used whole. */
const MIN_PAGE_PX = 390

const drawers = shallowReactive(new Map<Ref<HTMLElement | null>, number>())

/** Pixels at the right edge of the window that the main page leaves to an expanded drawer. */
export const drawerWidth = computed(() => Math.max(0, ...drawers.values()))

/** Moves the main page beside the drawer. One that leaves too little room covers the page instead. */
export function useRoomBesidePage(drawer: Ref<HTMLElement | null>): void {
  useResizeObserver([drawer, document.documentElement], async () => {
    const width = drawer.value?.offsetWidth ?? 0
    drawers.set(drawer, window.innerWidth - width < MIN_PAGE_PX ? 0 : width)
    await nextTick()
    moveFocusToFront()
  })
  onScopeDispose(() => drawers.delete(drawer))
}
