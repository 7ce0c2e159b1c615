import { type Ref, ref, watch } from 'vue'

/** Most loads are over before anybody needs to see that they run. */
export const PATIENCE_MS = 300

/** Whether a load takes long enough to be shown. */
export function useIsSlow(isLoading: Readonly<Ref<boolean>>): Readonly<Ref<boolean>> {
  const isSlow = ref(false)
  watch(
    isLoading,
    (runs, _before, onCleanup) => {
      isSlow.value = false
      if (!runs) return
      const patience = setTimeout(() => {
        isSlow.value = true
      }, PATIENCE_MS)
      onCleanup(() => clearTimeout(patience))
    },
    { immediate: true },
  )
  return isSlow
}
