import { useResizeObserver } from '@vueuse/core'
import { computed, nextTick, onScopeDispose, type Ref, shallowReactive } from 'vue'
import { moveFocusToFront } from './focusInFront'

/** The narrowest usable page. */
const MIN_PAGE_PX = 390

const drawers = shallowReactive(new Map<Ref<HTMLElement | null>, number>())

/** How many pixels the main page leaves free at the right for an expanded drawer. */
export const drawerWidth = computed(() => Math.max(0, ...drawers.values()))

/** Makes the main page narrower while the drawer is expanded. If too little room is left, the drawer covers the page. */
export function useRoomBesidePage(drawer: Ref<HTMLElement | null>): void {
  useResizeObserver([drawer, document.documentElement], async () => {
    const width = drawer.value?.offsetWidth ?? 0
    drawers.set(drawer, window.innerWidth - width < MIN_PAGE_PX ? 0 : width)
    await nextTick()
    moveFocusToFront()
  })
  onScopeDispose(() => drawers.delete(drawer))
}
