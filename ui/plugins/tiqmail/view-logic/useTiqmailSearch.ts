import { useTimeoutFn } from '@vueuse/core'
import { ref, watch } from 'vue'

const DEBOUNCE_MS = 400

/** The search text of a list: it is searched for once the typing pauses, and at once when the user asks for it. */
export function useTiqmailSearch(onSearch: () => void, debounceMs = DEBOUNCE_MS) {
  const searchStr = ref('')
  const { start } = useTimeoutFn(onSearch, debounceMs, { immediate: false })
  watch(searchStr, () => start())
  return { searchStr, handleSearchClear: onSearch, handleSearchSubmit: onSearch }
}
