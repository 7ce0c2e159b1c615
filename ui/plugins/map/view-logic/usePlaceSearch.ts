import { onScopeDispose, ref, shallowRef } from 'vue'
import { createLatestGuard } from '@/utils/async'
import type { AMapPlaceSearch } from '../api/amap'
import { type FoundPlace, toFoundPlace } from '../utils/places'

const TYPING_PAUSE_MS = 300

/** Searches places while the user types. Results of an earlier keyword are dropped. */
export function usePlaceSearch() {
  const keyword = ref('')
  const results = shallowRef<FoundPlace[]>([])
  const isSearching = ref(false)
  const guard = createLatestGuard()
  let timer: ReturnType<typeof setTimeout> | undefined
  /** Undefined until the map is loaded. */
  let service: AMapPlaceSearch | undefined

  function reset(): void {
    clearTimeout(timer)
    guard.cancel()
    isSearching.value = false
    results.value = []
  }
  onScopeDispose(reset)

  function search(): void {
    const text = keyword.value.trim()
    if (!text || !service || isSearching.value) return
    reset()
    const isCurrent = guard.start()
    isSearching.value = true
    service.search(text, (status, result) => {
      if (!isCurrent()) return
      isSearching.value = false
      if (status === 'complete') results.value = result.poiList?.pois?.map(toFoundPlace) ?? []
    })
  }

  return {
    keyword,
    results,
    isSearching,
    search,
    /** Call it when the user types. */
    searchSoon(): void {
      reset()
      timer = setTimeout(search, TYPING_PAUSE_MS)
    },
    /** Sets the search service once it is loaded, and searches for what the user has typed already. */
    setService(loaded: AMapPlaceSearch): void {
      service = loaded
      search()
    },
    /** Clears the results and shows the selected place in the field. */
    endSearch(text = keyword.value): void {
      reset()
      keyword.value = text
    },
  }
}
