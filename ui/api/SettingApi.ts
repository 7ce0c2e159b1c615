import type { Setting } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export class SettingApi {
  static url = '/tiq/server/setting'

  static get(userId: string) {
    return FetchRequest.get<Setting>(this.url + path`/${userId}`, true)
  }
  static update(setting: Setting) {
    return FetchRequest.put<boolean>(this.url, JSON.stringify(setting), true)
  }
}
