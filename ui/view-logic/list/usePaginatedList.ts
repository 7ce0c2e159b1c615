import { type Ref, ref, shallowRef } from 'vue'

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
  let latest = 0

  function show(rows: T[], count: number): void {
    list.value = rows
    total.value = count
    selectedRows.value = []
  }

  async function reload(): Promise<void> {
    // An answer that a later load has overtaken belongs to another page than the pager shows.
    const load = ++latest
    try {
      const { content, totalElements } = await fetchPage(currentPage.value, pageSize.value)
      if (load !== latest) return
      show(content ?? [], totalElements ?? 0)
      onLoaded?.(list.value)
    } catch (error) {
      if (load !== latest) return
      show([], 0)
      onError?.(error)
    }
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
    reload,
    handleCurrentChange,
    handleSizeChange,
    resetPageAndReload,
  }
}
