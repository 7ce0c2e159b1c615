import type { AddFriendResult, Friend, FriendRequestLog, NewFriendRequest, Page, User } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export interface FriendRequestLogQuery {
  pageNum?: number
  pageSize?: number
  action?: string
}

export class FriendApi {
  static url = '/tiq/server/friends'

  /** The server expects the id as a JSON string. */
  static stringBody(id: string): string {
    return JSON.stringify(String(id))
  }

  static friends() {
    return FetchRequest.get<User[]>(this.url, true)
  }
  static waitCheckList() {
    return FetchRequest.get<Friend[]>(`${this.url}/validateList`, true)
  }
  static sentList() {
    return FetchRequest.get<Friend[]>(`${this.url}/sentList`, true)
  }
  static isFriend(friendId: string) {
    return FetchRequest.get<boolean>(this.url + path`/isFriend?friendId=${friendId}`, true)
  }

  static add(friend: NewFriendRequest) {
    return FetchRequest.post<AddFriendResult>(`${this.url}/add`, JSON.stringify(friend), true)
  }
  static agree(applicantId: string) {
    return FetchRequest.post(`${this.url}/agree`, this.stringBody(applicantId), true)
  }
  static reject(applicantId: string) {
    return FetchRequest.post(`${this.url}/reject`, this.stringBody(applicantId), true)
  }
  static cancel(targetUserId: string) {
    return FetchRequest.post(`${this.url}/cancel`, this.stringBody(targetUserId), true)
  }
  static remove(friendId: string) {
    return FetchRequest.del(`${this.url}/remove`, this.stringBody(friendId), true)
  }

  static getFriendRequestLogs(friendId: string, params: FriendRequestLogQuery = {}) {
    return FetchRequest.get<Page<FriendRequestLog>>(
      `${this.url}/requestLogs?${logQuery({ friendId, ...params })}`,
      true,
    )
  }
  static getMyFriendRequestLogs(params: FriendRequestLogQuery = {}) {
    const query = logQuery(params)
    return FetchRequest.get<Page<FriendRequestLog>>(`${this.url}/requestLogs/mine${query && `?${query}`}`, true)
  }

  static setRemark(friendId: string, remark: string) {
    return FetchRequest.put(this.url + path`/${friendId}/remark`, JSON.stringify({ remark }), true)
  }
  static clearRemark(friendId: string) {
    return FetchRequest.del(this.url + path`/${friendId}/remark`, '', true)
  }
}

function logQuery({ friendId, pageNum, pageSize, action }: FriendRequestLogQuery & { friendId?: string }): string {
  const query = new URLSearchParams()
  if (friendId !== undefined) query.set('friendId', friendId)
  if (pageNum !== undefined) query.set('pageNum', String(pageNum))
  if (pageSize !== undefined) query.set('pageSize', String(pageSize))
  if (action) query.set('action', action)
  return query.toString()
}
