import { ref, shallowRef } from 'vue'

/** Something that the server keeps, as last loaded, and how the latest load fares. A failed load leaves what there was. */
export function useLoaded<T>(fetch: () => Promise<T>, onError?: (error: unknown) => void) {
  const value = shallowRef<T>()
  const isLoading = ref(false)
  const hasFailed = ref(false)
  let latest = 0

  async function load(): Promise<void> {
    const own = ++latest
    isLoading.value = true
    hasFailed.value = false
    try {
      const answer = await fetch()
      if (own === latest) set(answer)
    } catch (error) {
      console.error('Not loaded:', error)
      if (own !== latest) return
      isLoading.value = false
      hasFailed.value = true
      onError?.(error)
    }
  }

  /** For what is known without asking; whatever is still on its way no longer counts. */
  function set(known: T): void {
    latest += 1
    value.value = known
    isLoading.value = false
    hasFailed.value = false
  }

  return { value, isLoading, hasFailed, load, set }
}
