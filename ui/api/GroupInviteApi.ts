import type { GroupInvite, GroupInviteCount } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export class GroupInviteApi {
  static url = '/tiq/server/groupInvites'

  static list(groupId: string) {
    return FetchRequest.get<GroupInvite[]>(this.url + path`?groupId=${groupId}`, true)
  }
  static waitCheckList() {
    return FetchRequest.get<GroupInviteCount[]>(`${this.url}/waitCheckList`, true)
  }
  static sentList() {
    return FetchRequest.get<GroupInvite[]>(`${this.url}/sentList`, true)
  }
  static agree(id: string) {
    return FetchRequest.post(this.url + path`/agree/${id}`, '', true)
  }
  static refuse(id: string) {
    return FetchRequest.post(this.url + path`/refuse/${id}`, '', true)
  }
  /** Withdraws the user's own request. */
  static cancel(id: string) {
    return FetchRequest.del(this.url + path`/${id}`, '', true)
  }
}
