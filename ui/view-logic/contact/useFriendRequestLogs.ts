/*
 * Fits the general growing list to request logs. The list supplies the page number and this code
 * the page size; a failed page is logged and shown to the user.
 */
import type { FriendRequestLog, Page } from '@/types'
import { coalesce } from '@/utils/async'
import { useGrowingList } from '@/view-logic/list/useGrowingList'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

const DEFAULT_PAGE_SIZE = 20

type FetchPage = (pageNum: number, pageSize: number) => Promise<Page<FriendRequestLog>>

/** A history of friend requests, loaded page by page. */
export function useFriendRequestLogs(fetchPage: FetchPage, { pageSize = DEFAULT_PAGE_SIZE } = {}) {
  const { rows, isLoading, isLoadingMore, reload, ...list } = useGrowingList((page) => fetchPage(page, pageSize), {
    onError(error) {
      console.error('Request history not loaded:', error)
      showApiErrorMessage(error, 'friend.requestLogs.loadFailed')
    },
  })
  // A reload called while another is running is held back and follows it, instead of running
  // beside it.
  return { ...list, logs: rows, loading: isLoading, loadingMore: isLoadingMore, reload: coalesce(reload) }
}
