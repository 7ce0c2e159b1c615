import { computed, type Ref, ref, shallowRef } from 'vue'

export interface PageResult<T> {
  content?: T[] | null
  totalElements?: number | null
}

interface Options<T> {
  defaultPageSize?: number
  onLoaded?: (rows: T[]) => unknown
  onError?: (error: unknown) => void
}

/** The state of a list that the server hands out page by page. */
export function usePaginatedList<T>(
  fetchPage: (page: number, pageSize: number) => Promise<PageResult<T>>,
  { defaultPageSize = 10, onLoaded, onError }: Options<T> = {},
) {
  const list = shallowRef<T[]>([])
  const selectedRows: Ref<T[]> = shallowRef<T[]>([])
  const currentPage = ref(1)
  const pageSize = ref(defaultPageSize)
  const total = ref(0)
  /** What there is to show, also while the next load runs; an answer may have no rows. */
  const shown = ref<'nothing' | 'answer' | 'failure'>('nothing')
  const isLoading = ref(false)
  let latest = 0

  function show(what: 'nothing' | 'answer' | 'failure', rows: T[] = [], count = 0): void {
    isLoading.value = false
    shown.value = what
    list.value = rows
    total.value = count
    selectedRows.value = []
  }

  async function reload(): Promise<void> {
    // An answer that a later load has overtaken belongs to another page than the pager shows.
    const load = ++latest
    isLoading.value = true
    try {
      const { content, totalElements } = await fetchPage(currentPage.value, pageSize.value)
      if (load !== latest) return
      const count = totalElements ?? 0
      const lastPage = Math.max(1, Math.ceil(count / pageSize.value))
      if (!content?.length && currentPage.value > lastPage) {
        // Its last row has gone, and the page with it.
        currentPage.value = lastPage
        await reload()
        return
      }
      show('answer', content ?? [], count)
      onLoaded?.(list.value)
    } catch (error) {
      if (load !== latest) return
      show('failure')
      onError?.(error)
    }
  }

  /** As before the first load; what is still on its way no longer counts. */
  function clear(): void {
    latest += 1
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
