import { watch } from 'vue'
import { UploadApi } from '@/api/UploadApi'
import { createLatestGuard } from '@/utils/async'

const FIRST_PAUSE_MS = 1000
const LONGEST_PAUSE_MS = 60_000

/**
 * Polls for a file that another user is still uploading, at growing intervals: only the sender is notified of its
 * arrival. An empty `address` stops it.
 */
export function useFileArrival(address: () => string, onArrival: () => void): void {
  const guard = createLatestGuard()
  watch(
    address,
    (url, _, onCleanup) => {
      guard.cancel()
      if (!url) return
      const isCurrent = guard.start()
      let pause = FIRST_PAUSE_MS
      let timer = setTimeout(ask, pause)
      onCleanup(() => clearTimeout(timer))

      async function ask(): Promise<void> {
        const isThere = await UploadApi.isStored(url)
        if (!isCurrent()) return
        pause = Math.min(2 * pause, LONGEST_PAUSE_MS)
        if (isThere) onArrival()
        else timer = setTimeout(ask, pause)
      }
    },
    { immediate: true },
  )
}
