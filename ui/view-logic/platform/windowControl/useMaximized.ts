import { createSharedComposable, useDebounceFn, useEventListener } from '@vueuse/core'
import { ref } from 'vue'

/** `outerWidth` changes a moment after the resize event. */
const SETTLING_MS = 100

// The screen size can be 0 if it is unknown.
const fillsScreen = ({ availWidth, availHeight } = screen): boolean =>
  outerWidth >= (availWidth || Infinity) && outerHeight >= (availHeight || Infinity)

/** True while the window is maximised. Derived from its size, because the host doesn't report it. */
export const useMaximized = createSharedComposable(() => {
  const isMaximized = ref(fillsScreen())
  const look = useDebounceFn(() => {
    isMaximized.value = fillsScreen()
  }, SETTLING_MS)
  useEventListener('resize', look)
  return isMaximized
})
