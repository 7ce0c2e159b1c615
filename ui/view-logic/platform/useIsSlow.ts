import { refDebounced } from '@vueuse/core'
import { computed, type Ref } from 'vue'

const PATIENCE_MS = 300

/** Most loads are over before anybody needs to see that they run. */
export function useIsSlow(isLoading: Readonly<Ref<boolean>>): Readonly<Ref<boolean>> {
  const hasLasted = refDebounced(isLoading, PATIENCE_MS)
  return computed(() => isLoading.value && hasLasted.value)
}
