import type { SysConfig } from '@/types'
import { FetchRequest } from './FetchRequest'

export class SysConfigApi {
  static url = '/tiq/server/config'

  static getConfig() {
    return FetchRequest.get<SysConfig>(this.url, true)
  }
  /** The settings that are public before the sign-in, such as name and logo. */
  static getBranding() {
    return FetchRequest.get<Partial<SysConfig>>(`${this.url}/branding`)
  }
  static getPermission() {
    return FetchRequest.get<string[]>(`${this.url}/permission`, true)
  }
}
