import { useEventListener } from '@vueuse/core'
import { onMounted, ref } from 'vue'
import { NARROW_LAYOUT_BREAKPOINT_PX } from '@/constants/layout'

/** Whether the window has room for one pane only; known once the view is mounted. */
export function useNarrowLayout() {
  const isNarrow = ref(false)
  const evaluate = (): void => {
    isNarrow.value = window.matchMedia(`(max-width: ${NARROW_LAYOUT_BREAKPOINT_PX}px)`).matches
  }
  onMounted(evaluate)
  useEventListener('resize', evaluate)
  return { isNarrow }
}
