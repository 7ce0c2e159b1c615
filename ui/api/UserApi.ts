import type { User } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export class UserApi {
  static url = '/tiq/server/users'

  static getUser(id: string) {
    return FetchRequest.get<User>(this.url + path`/${id}`, true)
  }
  static currentUser() {
    return FetchRequest.get<User>(`${this.url}/my`, true)
  }
  static update(id: string, user: User) {
    user.id = id
    return FetchRequest.put(`${this.url}/update`, JSON.stringify(user), true)
  }
  /** Searches users by login name, name or phone number. */
  static search(mobile: string) {
    return FetchRequest.get<User[]>(this.url + path`/search?mobile=${mobile}`, true)
  }
  static updateUserPwd(oldPassword: string, newPassword: string) {
    return FetchRequest.put(`${this.url}/updatePwd`, JSON.stringify({ oldPassword, newPassword }), true)
  }
}
