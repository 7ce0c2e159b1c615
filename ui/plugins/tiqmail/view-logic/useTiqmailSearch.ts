import { useTimeoutFn } from '@vueuse/core'
import { ref, watch } from 'vue'

const DEBOUNCE_MS = 400

/** Searches when the user stops typing, and at once on Enter or a click. */
export function useTiqmailSearch(onSearch: () => void, debounceMs = DEBOUNCE_MS) {
  const searchStr = ref('')
  const { start } = useTimeoutFn(onSearch, debounceMs, { immediate: false })
  watch(searchStr, () => start())
  return { searchStr, handleSearchClear: onSearch, handleSearchSubmit: onSearch }
}
