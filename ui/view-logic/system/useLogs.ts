import type { Page } from '@/types'
import { exactTime } from '@/utils/exactTime'
import { useSearchedList } from '@/view-logic/list/useSearchedList'

type FetchLogs<Log> = (
  pageNum: number,
  pageSize: number,
  month: string,
  account: string,
  status: string,
) => Promise<Page<Log>>

const thisMonth = (): string => exactTime(Date.now(), 'month')

/** A server log, filtered by month. */
export function useLogs<Log extends object>(fetchLogs: FetchLogs<Log>) {
  const logs = useSearchedList({
    start: () => ({ month: thisMonth() as string | null, account: '', status: '' }),
    fetchPage: ({ month, account, status }, page, pageSize) => fetchLogs(page, pageSize, month ?? '', account, status),
  })
  logs.handleQuery()
  return logs
}
