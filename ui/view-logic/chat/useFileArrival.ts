import { watch } from 'vue'
import { UploadApi } from '@/api/UploadApi'

const FIRST_PAUSE_MS = 1000
const LONGEST_PAUSE_MS = 60_000

/**
 * Asks for a file that somebody else still sends until it is there, ever more rarely: only its sender hears of that. There
 * is nothing to ask for while `address` is empty.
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
