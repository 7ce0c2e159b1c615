import { type Ref, ref, type WatchSource, watch } from 'vue'
import { onReconnect } from '@/store/wsStore'

/**
 * Whether a picture could not be loaded: set it to true on its `error` event. A new address and a restored connection set
 * it back to false, so that the picture is loaded again.
 */
export function useLoadFailure(address: WatchSource<string | undefined>): Ref<boolean> {
  const hasFailed = ref(false)
  const retry = (): void => {
    hasFailed.value = false
  }
  watch(address, retry)
  onReconnect(retry)
  return hasFailed
}
