import type { LoginLog, OperLog, Page } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

/** The server's logs. Months have the form "2025-03"; empty filters are ignored. */
export class SyslogApi {
  static url = '/tiq/sys'

  static loginLog(pageNum: number, pageSize: number, month: string, username: string, status: string) {
    return FetchRequest.get<Page<LoginLog>>(
      this.url +
        path`/loginLog?pageNum=${pageNum}&pageSize=${pageSize}&month=${month}&username=${username}&status=${status}`,
      true,
    )
  }
  static operLog(pageNum: number, pageSize: number, month: string, operUserId: string, status: string) {
    return FetchRequest.get<Page<OperLog>>(
      this.url +
        path`/operLog?pageNum=${pageNum}&pageSize=${pageSize}&month=${month}&operUserId=${operUserId}&status=${status}`,
      true,
    )
  }
}
