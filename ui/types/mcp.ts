import type { McpClientStatus } from '@/enum'

/** With it an outside agent acts for its owner, as far as its scopes allow. The key is not part of it. */
export interface McpClient {
  id: string
  clientName: string
  /** Names the client to the server; issued by it. */
  clientCode: string
  /** Comma-joined, as are the codes. */
  scope: string
  pluginCodes?: string
  status: McpClientStatus
  remark?: string
  fromUserId: string
  fromUserName?: string
  updateTime?: number | string
}

/** What the form sends; the server adds the rest. */
export type McpClientBody = Pick<McpClient, 'clientName' | 'scope' | 'pluginCodes' | 'status' | 'remark'>

/** What the server offers, with its own labels. */
export interface McpClientMeta {
  scopes?: string[]
  pluginCodes?: { value: string; label: string }[]
}

/** A key in the clear. Nobody can ask for it a second time. */
export interface SecretResult {
  clientCode: string
  apiKey: string
}
