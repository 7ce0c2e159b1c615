import { watch } from 'vue'
import { UploadApi } from '@/api/UploadApi'

const FIRST_PAUSE_MS = 1000
const LONGEST_PAUSE_MS = 60_000

/**
 * Polls for a file that another user is still uploading, at growing intervals: only the sender is notified of its
 * arrival. An empty `address` stops it.
 */
export function useFileArrival(address: () => string, onArrival: () => void): void {
  watch(
    address,
    (url, _, onCleanup) => {
      if (!url) return
      let pause = FIRST_PAUSE_MS
      let timer = setTimeout(ask, pause)
      let isWanted = true
      onCleanup(() => {
        isWanted = false
        clearTimeout(timer)
      })

      async function ask(): Promise<void> {
        const isThere = await UploadApi.isStored(url)
        if (!isWanted) return
        pause = Math.min(2 * pause, LONGEST_PAUSE_MS)
        if (isThere) onArrival()
        else timer = setTimeout(ask, pause)
      }
    },
    { immediate: true },
  )
}
