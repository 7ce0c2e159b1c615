import { ref } from 'vue'
import { createLatestGuard } from '@/utils/async'

interface Opening<T> {
  load: () => Promise<T>
  show: (loaded: T) => void
  onError: (error: unknown) => void
}

/** Loads data, then shows it. Only the latest call counts; `forget` cancels it. */
export function useOpening() {
  const isOpening = ref(false)
  const openings = createLatestGuard()

  function forget(): void {
    openings.cancel()
    isOpening.value = false
  }

  async function open<T>({ load, show, onError }: Opening<T>): Promise<void> {
    openings.cancel()
    const isCurrent = openings.start()
    isOpening.value = true
    try {
      const loaded = await load()
      if (isCurrent()) show(loaded)
    } catch (error) {
      console.error('Not opened:', error)
      if (isCurrent()) onError(error)
    }
    if (isCurrent()) isOpening.value = false
  }

  return { isOpening, open, forget }
}
