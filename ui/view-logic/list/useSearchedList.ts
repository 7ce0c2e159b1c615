import { reactive, ref } from 'vue'
import { messageError } from '@/constants/toasts'
import type { Page } from '@/types'
import { describeApiError } from '@/view-logic/platform/showApiErrorMessage'
import { usePaginatedList } from './usePaginatedList'

interface Options<Params extends object, Row> {
  /** Returns the initial filters. A reset restores them. */
  start: () => Params
  fetchPage: (params: Params, page: number, pageSize: number) => Promise<Page<Row>>
  defaultPageSize?: number
  /** Text of an error toast. Without it, the error shows in place of the rows only. */
  describeFailure?: (error: unknown) => string
}

/** A paginated list with filters. Every request uses their current values. */
export function useSearchedList<Params extends object, Row>({
  start,
  fetchPage,
  defaultPageSize = 20,
  describeFailure,
}: Options<Params, Row>) {
  const queryParams = reactive(start()) as Params
  const failure = ref('')

  function onError(error: unknown): void {
    console.error('List not loaded:', error)
    failure.value = (describeFailure ?? describeApiError)(error)
    if (describeFailure) messageError(failure.value)
  }

  const { resetPageAndReload: handleQuery, ...pages } = usePaginatedList<Row>(
    async (page, pageSize) => {
      const { records, total } = await fetchPage(queryParams, page, pageSize)
      return { content: records, totalElements: total }
    },
    { defaultPageSize, onError },
  )
  const clearParams = (): unknown => Object.assign(queryParams, start())

  return reactive({
    ...pages,
    queryParams,
    failure,
    handleQuery,
    clearParams,
    resetQuery(): void {
      clearParams()
      handleQuery()
    },
  })
}
