import { FetchRequest } from '@/api/FetchRequest'
import { path } from '@/utils/path'
import type { AiConfig, AiMessage, AiProvider, AiSession } from '../types'

/** The server sets the two times itself. */
export function toAiConfigRequestBody({ createTime: _created, updateTime: _updated, ...config }: AiConfig): AiConfig {
  return config
}

export class AiApi {
  static url = '/tiq/plugin/ai'

  static listConfigs() {
    return FetchRequest.get<AiConfig[]>(`${this.url}/config/list`, true)
  }
  /** The first of the list is the active one. */
  static listActiveConfigs() {
    return FetchRequest.get<AiConfig[]>(`${this.url}/config/active`, true)
  }
  static addConfig(config: AiConfig) {
    return FetchRequest.post(`${this.url}/config`, JSON.stringify(toAiConfigRequestBody(config)), true)
  }
  static updateConfig(config: AiConfig) {
    return FetchRequest.put(`${this.url}/config`, JSON.stringify(toAiConfigRequestBody(config)), true)
  }
  static deleteConfig(id: string) {
    return FetchRequest.del(this.url + path`/config/${id}`, '', true)
  }
  static listProviders() {
    return FetchRequest.get<AiProvider[]>(`${this.url}/config/providers`, true)
  }

  static listSessions() {
    return FetchRequest.get<AiSession[]>(`${this.url}/session/list`, true)
  }
  /** Returns the id of the new session. */
  static createSession(title: string) {
    return FetchRequest.post<string>(`${this.url}/session`, JSON.stringify({ title }), true)
  }
  static updateSession(id: string, title: string) {
    return FetchRequest.put(`${this.url}/session`, JSON.stringify({ id, title }), true)
  }
  static deleteSession(id: string) {
    return FetchRequest.del(this.url + path`/session/${id}`, '', true)
  }
  static listMessages(sessionId: string) {
    return FetchRequest.get<AiMessage[]>(this.url + path`/message/list/${sessionId}`, true)
  }
}
