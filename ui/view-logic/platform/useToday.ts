import { createSharedComposable } from '@vueuse/core'
import { onScopeDispose, shallowRef } from 'vue'

const MAX_WAIT_MS = 60_000

/** The current date, updated at midnight, for texts such as "Yesterday": the client stays open overnight. */
export const useToday = createSharedComposable(() => {
  const today = shallowRef(new Date())
  let timer: ReturnType<typeof setTimeout> | undefined

  function follow(): void {
    const now = new Date()
    if (now.toDateString() !== today.value.toDateString()) today.value = now
    const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1)
    // Check every minute: timers stop while the machine sleeps, and the time zone may change.
    timer = setTimeout(follow, Math.min(midnight.getTime() - now.getTime(), MAX_WAIT_MS))
  }

  follow()
  onScopeDispose(() => clearTimeout(timer))
  return today
})
