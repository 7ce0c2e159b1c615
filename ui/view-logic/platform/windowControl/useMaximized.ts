import { createSharedComposable, useDebounceFn, useEventListener } from '@vueuse/core'
import { ref } from 'vue'

/** A page hears of its new size before its window's size is known to it. */
const SETTLING_MS = 100

// Nothing fills a screen whose size is unknown.
const fillsScreen = ({ availWidth, availHeight } = screen): boolean =>
  outerWidth >= (availWidth || Infinity) && outerHeight >= (availHeight || Infinity)

/**
 * Whether the window is maximised, for every bar that it shows. The button is not the only way there, and the host tells
 * of none: the window's size does.
 */
export const useMaximized = createSharedComposable(() => {
  const isMaximized = ref(fillsScreen())
  const look = useDebounceFn(() => {
    isMaximized.value = fillsScreen()
  }, SETTLING_MS)
  useEventListener('resize', look)
  return isMaximized
})
