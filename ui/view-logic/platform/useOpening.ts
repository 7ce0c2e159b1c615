import { ref } from 'vue'

interface Wish<T> {
  load: () => Promise<T>
  show: (answer: T) => void
  onError: (error: unknown) => void
}

/** Opens what must be loaded first. Of several wishes the last one counts, and none that has been forgotten meanwhile. */
export function useOpening() {
  const isOpening = ref(false)
  let latest = 0

  function forget(): void {
    latest += 1
    isOpening.value = false
  }

  async function open<T>({ load, show, onError }: Wish<T>): Promise<void> {
    const own = ++latest
    isOpening.value = true
    try {
      const answer = await load()
      if (own === latest) show(answer)
    } catch (error) {
      console.error('Not opened:', error)
      if (own === latest) onError(error)
    }
    if (own === latest) isOpening.value = false
  }

  return { isOpening, open, forget }
}
