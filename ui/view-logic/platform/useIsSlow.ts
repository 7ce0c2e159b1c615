import { type Ref, ref, watch } from 'vue'

/** Shorter loads show no indicator, which would only flicker. */
export const SLOW_LOAD_MS = 300

/** True once a load has taken long enough to show an indicator. */
export function useIsSlow(isLoading: Readonly<Ref<boolean>>): Readonly<Ref<boolean>> {
  const isSlow = ref(false)
  watch(
    isLoading,
    (runs, _before, onCleanup) => {
      isSlow.value = false
      if (!runs) return
      const timeout = setTimeout(() => {
        isSlow.value = true
      }, SLOW_LOAD_MS)
      onCleanup(() => clearTimeout(timeout))
    },
    { immediate: true },
  )
  return isSlow
}
