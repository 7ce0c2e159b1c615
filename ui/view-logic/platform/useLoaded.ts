import { ref, shallowRef } from 'vue'
import { createLatestGuard } from '@/utils/async'

/** Data from the server with its load state. A failed load keeps the previous value. */
export function useLoaded<T>(fetch: () => Promise<T>, onError?: (error: unknown) => void) {
  const value = shallowRef<T>()
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const loads = createLatestGuard()

  async function load(): Promise<void> {
    loads.cancel()
    const isCurrent = loads.start()
    isLoading.value = true
    hasFailed.value = false
    try {
      const loaded = await fetch()
      if (isCurrent()) set(loaded)
    } catch (error) {
      console.error('Not loaded:', error)
      if (!isCurrent()) return
      isLoading.value = false
      hasFailed.value = true
      onError?.(error)
    }
  }

  /** Sets a value that is known without a request, and cancels a running load. */
  function set(known: T): void {
    loads.cancel()
    value.value = known
    isLoading.value = false
    hasFailed.value = false
  }

  return { value, isLoading, hasFailed, load, set }
}
