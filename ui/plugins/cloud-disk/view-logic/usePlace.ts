import { onScopeDispose, type ShallowRef, shallowRef } from 'vue'
import { PATIENCE_MS } from '@/view-logic/platform/useIsSlow'

export type ListState = 'unasked' | 'loading' | 'done' | 'failed'

interface Shown<T> {
  is: ListState
  items: readonly T[]
  source?: string
}

/** One of the lists that a page shows of its place. */
export interface PlaceList<Place, T = unknown> {
  shown: ShallowRef<Shown<T>>
  fetch: (place: Place) => Promise<readonly T[] | null>
  /** Places with the same source have the same list. */
  sourceOf: (place: Place) => string
  isUnderWay: boolean
}

export const createPlaceList = <Place, T>(
  fetch: PlaceList<Place, T>['fetch'],
  sourceOf: PlaceList<Place, T>['sourceOf'],
): PlaceList<Place, T> => ({ shown: shallowRef({ is: 'unasked', items: [] }), fetch, sourceOf, isUnderWay: false })

/**
 * Where a page is, and what it lists there. Both change together: at no moment the rows of one place stand below the name
 * of another, whatever order the answers come in.
 */
export function usePlace<Place extends object>(start: Place, lists: readonly PlaceList<Place>[]) {
  const place = shallowRef(start)
  /** Where the user is headed; whatever is asked for another place comes too late. */
  let target = start
  let patience: ReturnType<typeof setTimeout> | undefined

  const isShown = ({ shown: { value }, sourceOf }: PlaceList<Place>): boolean =>
    value.is === 'done' && value.source === sourceOf(target)

  function enter(): void {
    clearTimeout(patience)
    patience = undefined
    place.value = target
  }

  function enterEmpty(): void {
    enter()
    for (const list of lists) if (list.isUnderWay && !isShown(list)) list.shown.value = { is: 'loading', items: [] }
  }

  async function load(list: PlaceList<Place>): Promise<readonly unknown[] | undefined> {
    list.isUnderWay = true
    try {
      return (await list.fetch(target)) ?? []
    } catch (error) {
      console.error('List not loaded:', error)
    }
  }

  /**
   * Goes to a place, or stays and loads again. Only lists that are to be `fresh` or belong elsewhere are loaded. Tells
   * which of them failed, unless another step has been made since. A failed list that was there already stays as it was.
   */
  async function go(next: Place, fresh: readonly PlaceList<Place>[] = []): Promise<PlaceList<Place>[]> {
    target = next
    // A quick answer takes the place of what was shown before; for a slower one the place is cleared first.
    patience ??= setTimeout(enterEmpty, PATIENCE_MS)
    const wanted = lists.filter((list) => fresh.includes(list) || list.isUnderWay || !isShown(list))
    const answers = await Promise.all(wanted.map(load))
    if (target !== next) return []
    enter()
    return wanted.filter((list, index) => {
      const items = answers[index]
      const source = list.sourceOf(next)
      list.isUnderWay = false
      if (items) list.shown.value = { is: 'done', items, source }
      else if (!isShown(list)) list.shown.value = { is: 'failed', items: [], source }
      return !items
    })
  }

  onScopeDispose(() => {
    clearTimeout(patience)
    target = { ...target }
  })

  return { place, go, target: (): Place => target }
}
