import type { DeptAncestor, DeptNode, User } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export class DeptApi {
  static url = '/tiq/server/depts'
  /** The size of a page that no department fills. */
  static readonly everybody = 999_999_999

  /** The department tree. */
  static list() {
    return FetchRequest.get<DeptNode[]>(this.url, true)
  }
  /** The chain of departments above one. */
  static parent(deptId: string) {
    return FetchRequest.get<DeptAncestor[]>(this.url + path`/parent?deptId=${deptId}`, true)
  }
  static users(deptId: string, pageNo = 1, pageSize = 100) {
    return FetchRequest.get<User[]>(this.url + path`/${deptId}/users?current=${pageNo}&size=${pageSize}`, true)
  }
}
