import type { McpClientStatus } from '@/enum'

/** Access for an external agent, which acts for its owner within the scopes. The key isn't part of the record. */
export interface McpClient {
  id: string
  clientName: string
  /** The client's login name, assigned by the server. */
  clientCode: string
  /** Comma-separated, like `pluginCodes`. */
  scope: string
  pluginCodes?: string
  status: McpClientStatus
  remark?: string
  fromUserId: string
  fromUserName?: string
  updateTime?: number | string
}

/** The fields of the form; the server sets the others. */
export type McpClientBody = Pick<McpClient, 'clientName' | 'scope' | 'pluginCodes' | 'status' | 'remark'>

/** The scopes and plug-ins that the server offers, with its labels. */
export interface McpClientMeta {
  scopes?: string[]
  pluginCodes?: { value: string; label: string }[]
}

/** A new key in plain text. The server returns it only once. */
export interface SecretResult {
  clientCode: string
  apiKey: string
}
