import type { McpClientStatus } from '@/enum'
import type { McpClient, McpClientBody, McpClientMeta, SecretResult } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export class McpClientApi {
  static url = '/tiq/plugin/mcp/client'

  static meta() {
    return FetchRequest.get<McpClientMeta>(`${this.url}/meta`, true)
  }
  static list() {
    return FetchRequest.get<McpClient[]>(`${this.url}/list`, true)
  }
  static get(id: string) {
    return FetchRequest.get<McpClient>(this.url + path`/${id}`, true)
  }
  static save(client: McpClientBody) {
    return FetchRequest.post<SecretResult>(this.url, JSON.stringify(client), true)
  }
  static update(client: McpClientBody & { id: string }) {
    return FetchRequest.put(this.url, JSON.stringify(client), true)
  }
  static delete(id: string) {
    return FetchRequest.del(this.url + path`/${id}`, '', true)
  }
  static updateStatus(id: string, status: McpClientStatus) {
    return FetchRequest.put(this.url + path`/${id}/status/${status}`, '', true)
  }
  /** Invalidates the old key. */
  static resetKey(id: string) {
    return FetchRequest.post<SecretResult>(this.url + path`/${id}/reset-key`, '', true)
  }
}
