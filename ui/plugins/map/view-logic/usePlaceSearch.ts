import { onScopeDispose, ref, shallowRef } from 'vue'
import { createLatestGuard } from '@/utils/async'
import type { AMapPlaceSearch } from '../api/amap'
import { type FoundPlace, toFoundPlace } from '../utils/places'

const TYPING_PAUSE_MS = 300

/** Finds places by what stands in the field. What was found for other words is not shown. */
export function usePlaceSearch() {
  const keyword = ref('')
  const results = shallowRef<FoundPlace[]>([])
  const isSearching = ref(false)
  const guard = createLatestGuard()
  let timer: ReturnType<typeof setTimeout> | undefined
  /** None before there is a map. */
  let service: AMapPlaceSearch | undefined

  function drop(): void {
    clearTimeout(timer)
    guard.cancel()
    isSearching.value = false
    results.value = []
  }
  onScopeDispose(drop)

  function search(): void {
    const text = keyword.value.trim()
    if (!text || !service || isSearching.value) return
    drop()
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
    /** The user has changed the field. */
    searchSoon(): void {
      drop()
      timer = setTimeout(search, TYPING_PAUSE_MS)
    },
    /** From now on there is something to search in, also for what was typed meanwhile. */
    searchWith(found: AMapPlaceSearch): void {
      service = found
      search()
    },
    /** The search is over; the field says what it has led to. */
    endSearch(text = keyword.value): void {
      drop()
      keyword.value = text
    },
  }
}
