import { onScopeDispose, type ShallowRef, shallowRef } from 'vue'
import { createLatestGuard } from '@/utils/async'
import { SLOW_LOAD_MS } from '@/view-logic/platform/useIsSlow'

export type ListState = 'unasked' | 'loading' | 'done' | 'failed'

interface Shown<T> {
  is: ListState
  items: readonly T[]
  source?: string
}

/** A list that a page loads for its place, such as the files of a folder. */
export interface PlaceList<Place, T = unknown> {
  shown: ShallowRef<Shown<T>>
  fetch: (place: Place) => Promise<readonly T[] | null>
  /** Places with the same source have the same list. */
  sourceOf: (place: Place) => string
  isLoading: boolean
}

export const createPlaceList = <Place, T>(
  fetch: PlaceList<Place, T>['fetch'],
  sourceOf: PlaceList<Place, T>['sourceOf'],
): PlaceList<Place, T> => ({ shown: shallowRef({ is: 'unasked', items: [] }), fetch, sourceOf, isLoading: false })

/**
 * The place of a page, such as a folder, and its lists. They change together: whatever order the responses arrive in, the
 * rows of one folder are never shown under the name of another.
 */
export function usePlace<Place extends object>(start: Place, lists: readonly PlaceList<Place>[]) {
  const place = shallowRef(start)
  /** The place that the user opened last; it is shown once its lists are loaded. */
  let target = start
  const guard = createLatestGuard()
  let loadingTimer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(loadingTimer))

  const isShown = ({ shown: { value }, sourceOf }: PlaceList<Place>): boolean =>
    value.is === 'done' && value.source === sourceOf(target)

  function showTarget(): void {
    clearTimeout(loadingTimer)
    loadingTimer = undefined
    place.value = target
  }

  function showLoading(): void {
    showTarget()
    for (const list of lists) if (list.isLoading && !isShown(list)) list.shown.value = { is: 'loading', items: [] }
  }

  async function load(list: PlaceList<Place>): Promise<readonly unknown[] | undefined> {
    list.isLoading = true
    try {
      return (await list.fetch(target)) ?? []
    } catch (error) {
      console.error('List not loaded:', error)
    }
  }

  /**
   * Opens a place, or reloads the current one: loads the lists in `fresh` and those with another source. Returns those
   * that failed, or undefined if another call came after this one. A list that fails to reload keeps its rows.
   */
  async function go(next: Place, fresh: readonly PlaceList<Place>[] = []): Promise<PlaceList<Place>[] | undefined> {
    target = next
    guard.cancel()
    const isCurrent = guard.start()
    // A quick response replaces the previous rows directly; a slow one shows that it loads.
    loadingTimer ??= setTimeout(showLoading, SLOW_LOAD_MS)
    const wanted = lists.filter((list) => fresh.includes(list) || list.isLoading || !isShown(list))
    const responses = await Promise.all(wanted.map(load))
    if (!isCurrent()) return undefined
    showTarget()
    return wanted.filter((list, index) => {
      const items = responses[index]
      const source = list.sourceOf(next)
      list.isLoading = false
      if (items) list.shown.value = { is: 'done', items, source }
      else if (!isShown(list)) list.shown.value = { is: 'failed', items: [], source }
      return !items
    })
  }

  return { place, go, target: (): Place => target }
}
