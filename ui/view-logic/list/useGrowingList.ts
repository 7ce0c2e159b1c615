import { computed, ref, shallowRef } from 'vue'
import type { Page } from '@/types'
import { createLatestGuard } from '@/utils/async'

interface Options<Answer> {
  onLoaded?: (answer: Answer) => void
  onError?: (error: unknown) => void
}

/** A list with a "Load more" button: every page is appended. */
export function useGrowingList<T extends { id?: string }, More>(
  fetchPage: (page: number) => Promise<Page<T> & More>,
  { onLoaded, onError }: Options<Page<T> & More> = {},
) {
  const rows = shallowRef<readonly T[]>([])
  const total = ref(0)
  const received = ref(0)
  const state = ref<'idle' | 'loading' | 'loadingMore'>('idle')
  /** The error of the latest reload. The rows are those of the last successful load. */
  const failure = shallowRef<unknown>()
  const hasMore = computed(() => received.value < total.value)
  const pages = ref(0)
  const guard = createLatestGuard()

  async function load(page: number): Promise<void> {
    // A running load may be for other filters.
    guard.cancel()
    const isCurrent = guard.start()
    state.value = page > 1 ? 'loadingMore' : 'loading'
    try {
      const answer = await fetchPage(page)
      if (!isCurrent()) return
      const records = answer.records ?? []
      const before = page > 1 ? rows.value : []
      // New records shift known rows to the next page: skip them.
      const known = new Set(before.map(({ id }) => id))
      rows.value = [...before, ...records.filter(({ id }) => !id || !known.has(id))]
      received.value = records.length + (page > 1 ? received.value : 0)
      total.value = answer.total ?? 0
      pages.value = page
      failure.value = undefined
      onLoaded?.(answer)
    } catch (error) {
      if (!isCurrent()) return
      if (page === 1) failure.value = error
      onError?.(error)
    } finally {
      if (isCurrent()) state.value = 'idle'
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
    /** Loads the first page. The current rows stay until it arrives. */
    reload: (): Promise<void> => load(1),
    /** Loads the next page, or repeats a failed one. */
    async loadMore(): Promise<void> {
      if (hasMore.value && state.value === 'idle') await load(pages.value + 1)
    },
  }
}
