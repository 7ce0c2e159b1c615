import { reactive, ref } from 'vue'
import { messageError } from '@/constants/toasts'
import type { Page } from '@/types'
import { describeApiError } from '@/view-logic/platform/showApiErrorMessage'
import { useIsMounted } from '@/view-logic/platform/useIsMounted'
import { usePaginatedList } from './usePaginatedList'

interface Options<Params extends object, Row> {
  /** The filters as they stand at first, and again after a reset. */
  start: () => Params
  fetchPage: (params: Params, page: number, pageSize: number) => Promise<Page<Row>>
  defaultPageSize?: number
  /** What a toast says as well when a page does not come; without it the reason only stands where the rows would. */
  describeFailure?: (error: unknown) => string
}

/** A list that is searched by filters. Every page is asked for with the filters as they stand at that moment. */
export function useSearchedList<Params extends object, Row>({
  start,
  fetchPage,
  defaultPageSize = 20,
  describeFailure,
}: Options<Params, Row>) {
  const queryParams = reactive(start()) as Params
  const failure = ref('')
  const isMounted = useIsMounted()

  function onError(error: unknown): void {
    console.error('List not loaded:', error)
    failure.value = (describeFailure ?? describeApiError)(error)
    if (describeFailure && isMounted()) messageError(failure.value)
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
