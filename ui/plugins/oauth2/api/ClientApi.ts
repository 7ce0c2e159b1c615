import { FetchRequest } from '@/api/FetchRequest'
import { path } from '@/utils/path'
import type { OauthClient } from '../types'

/** Manages all web applications, for administrators. */
export class ClientApi {
  static url = '/tiq/plugin/oauth2/client'

  static list() {
    return FetchRequest.get<OauthClient[]>(this.url, true)
  }
  static save(client: OauthClient) {
    return FetchRequest.post(this.url, JSON.stringify(client), true)
  }
  static update(client: OauthClient) {
    return FetchRequest.put(this.url, JSON.stringify(client), true)
  }
  static delete(id: string) {
    return FetchRequest.del(this.url + path`/${id}`, '', true)
  }
}
