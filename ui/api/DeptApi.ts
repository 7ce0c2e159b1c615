import type { Dept, DeptAncestor, User } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export class DeptApi {
  static url = '/tiq/server/depts'
  /** A page size larger than any department. */
  static readonly everybody = 999_999_999

  /** The department tree. */
  static list() {
    return FetchRequest.get<Dept[]>(this.url, true)
  }
  /** The departments above the given one. */
  static parent(deptId: string) {
    return FetchRequest.get<DeptAncestor[]>(this.url + path`/parent?deptId=${deptId}`, true)
  }
  static users(deptId: string, pageNo = 1, pageSize = 100) {
    return FetchRequest.get<User[]>(this.url + path`/${deptId}/users?current=${pageNo}&size=${pageSize}`, true)
  }
}
