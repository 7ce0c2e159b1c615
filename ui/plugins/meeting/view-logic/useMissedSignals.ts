import { watch } from 'vue'
import { isTiqApiError } from '@/api/TiqApiError'
import { useWsStore } from '@/store/wsStore'
import { useMeetingStore } from '../store/meetingStore'

const RETRY_MS = 3000

/**
 * The server signals what happens in a meeting only once, to participants who are connected at that moment. `read` runs
 * when the user has entered the media room and after each interruption, and again after a failure that may pass.
 */
export function useMissedSignals(read: (signal: AbortSignal) => Promise<void>): void {
  const store = useMeetingStore()
  const connection = useWsStore()

  async function readUntilDone(signal: AbortSignal): Promise<void> {
    try {
      await read(signal)
    } catch (error) {
      if (signal.aborted) return
      console.warn('Missed signals not read:', error)
      if (!isTiqApiError(error)) setTimeout(() => signal.aborted || void readUntilDone(signal), RETRY_MS)
    }
  }

  watch(
    () => connection.connected && store.isConnected && !store.isReconnecting,
    (isReached, _wasReached, onCleanup) => {
      if (!isReached) return
      const reading = new AbortController()
      onCleanup(() => reading.abort())
      void readUntilDone(reading.signal)
    },
    { immediate: true, flush: 'sync' },
  )
}
