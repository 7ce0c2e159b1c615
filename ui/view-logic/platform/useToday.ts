import { createSharedComposable } from '@vueuse/core'
import { onScopeDispose, shallowRef } from 'vue'

const LONGEST_WAIT_MS = 60_000

/** The present day, for whatever is told relative to it: the window stays open overnight. */
export const useToday = createSharedComposable(() => {
  const today = shallowRef(new Date())
  let timer: ReturnType<typeof setTimeout> | undefined

  function follow(): void {
    const now = new Date()
    if (now.toDateString() !== today.value.toDateString()) today.value = now
    const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1)
    // Timers stand still while the machine sleeps, and travellers change their clock.
    timer = setTimeout(follow, Math.min(midnight.getTime() - now.getTime(), LONGEST_WAIT_MS))
  }

  follow()
  onScopeDispose(() => clearTimeout(timer))
  return today
})
