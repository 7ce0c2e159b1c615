import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { Page } from '@/types'

interface Options<Answer> {
  onLoaded?: (answer: Answer) => void
  onError?: (error: unknown) => void
}

/** A list that begins with one page, and grows by another whenever the user asks for more. */
export function useGrowingList<T extends { id?: string }, More>(
  fetchPage: (page: number) => Promise<Page<T> & More>,
  { onLoaded, onError }: Options<Page<T> & More> = {},
) {
  const rows = shallowRef<readonly T[]>([])
  const total = ref(0)
  const received = ref(0)
  const state = ref<'idle' | 'loading' | 'loadingMore'>('idle')
  /** Why the list was not loaded; its rows, if there are any, are from before. */
  const failure = shallowRef<unknown>()
  const hasMore = computed(() => received.value < total.value)
  const pages = ref(0)
  let latest = 0
  // Whoever has gone on needs no answer, and hears of no failure.
  onScopeDispose(() => {
    latest += 1
  })

  async function load(page: number): Promise<void> {
    // What a later load has overtaken belongs to another list.
    const own = ++latest
    state.value = page > 1 ? 'loadingMore' : 'loading'
    try {
      const answer = await fetchPage(page)
      if (own !== latest) return
      const records = answer.records ?? []
      const before = page > 1 ? rows.value : []
      // What has come since pushes rows that are known onto the next page.
      const known = new Set(before.map(({ id }) => id))
      rows.value = [...before, ...records.filter(({ id }) => !id || !known.has(id))]
      received.value = records.length + (page > 1 ? received.value : 0)
      total.value = answer.total ?? 0
      pages.value = page
      failure.value = undefined
      onLoaded?.(answer)
    } catch (error) {
      if (own !== latest) return
      if (page === 1) failure.value = error
      onError?.(error)
    } finally {
      if (own === latest) state.value = 'idle'
    }
  }

  return {
    rows,
    total,
    hasMore,
    hasAnswer: computed(() => pages.value > 0),
    failure,
    hasFailed: computed(() => failure.value !== undefined),
    isLoading: computed(() => state.value === 'loading'),
    isLoadingMore: computed(() => state.value === 'loadingMore'),
    /** Loads the first page again; the rows stay until it is there. */
    reload: (): Promise<void> => load(1),
    /** A page that has failed is asked for again. */
    async loadMore(): Promise<void> {
      if (hasMore.value && state.value === 'idle') await load(pages.value + 1)
    },
  }
}
