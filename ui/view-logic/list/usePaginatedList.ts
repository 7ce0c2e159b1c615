import { computed, type Ref, ref, shallowRef } from 'vue'
import { createLatestGuard } from '@/utils/async'

export interface PageResult<T> {
  content?: T[] | null
  totalElements?: number | null
}

interface Options<T> {
  defaultPageSize?: number
  onLoaded?: (rows: T[]) => unknown
  onError?: (error: unknown) => void
}

/** A list with a pager. */
export function usePaginatedList<T>(
  fetchPage: (page: number, pageSize: number) => Promise<PageResult<T>>,
  { defaultPageSize = 10, onLoaded, onError }: Options<T> = {},
) {
  const list = shallowRef<T[]>([])
  const selectedRows: Ref<T[]> = shallowRef<T[]>([])
  const currentPage = ref(1)
  const pageSize = ref(defaultPageSize)
  const total = ref(0)
  /** The result of the latest finished load. An answer can be empty. */
  const shown = ref<'nothing' | 'answer' | 'failure'>('nothing')
  const isLoading = ref(false)
  const guard = createLatestGuard()

  function show(what: 'nothing' | 'answer' | 'failure', rows: T[] = [], count = 0): void {
    isLoading.value = false
    shown.value = what
    list.value = rows
    total.value = count
    selectedRows.value = []
  }

  async function reload(): Promise<void> {
    // A running load may be for another page than the pager shows now.
    guard.cancel()
    const isCurrent = guard.start()
    isLoading.value = true
    try {
      const { content, totalElements } = await fetchPage(currentPage.value, pageSize.value)
      if (!isCurrent()) return
      const count = totalElements ?? 0
      const lastPage = Math.max(1, Math.ceil(count / pageSize.value))
      if (!content?.length && currentPage.value > lastPage) {
        // The page no longer exists: its last row was deleted.
        currentPage.value = lastPage
        await reload()
        return
      }
      show('answer', content ?? [], count)
      onLoaded?.(list.value)
    } catch (error) {
      if (!isCurrent()) return
      show('failure')
      onError?.(error)
    }
  }

  /** Resets the list to its first state and cancels a running load. */
  function clear(): void {
    guard.cancel()
    currentPage.value = 1
    show('nothing')
  }

  function handleCurrentChange(page: number): void {
    currentPage.value = page
    void reload()
  }

  function handleSizeChange(size: number): void {
    pageSize.value = size
    resetPageAndReload()
  }

  function resetPageAndReload(): void {
    currentPage.value = 1
    void reload()
  }

  return {
    list,
    currentPage,
    pageSize,
    total,
    selectedRows,
    isLoading,
    hasAnswer: computed(() => shown.value === 'answer'),
    hasFailed: computed(() => shown.value === 'failure'),
    reload,
    clear,
    handleCurrentChange,
    handleSizeChange,
    resetPageAndReload,
  }
}
