/*
 * Manages the MCP clients of the signed-in person. Routes that name a client first look it up with
 * the caller's identity, then pass the result on to be changed, removed or given a new key. A key
 * appears just in the answers to creation and reset, so the caller must keep it then.
 */
import { randomBytes } from 'node:crypto'
import type { McpClient, McpClientBody, McpClientMeta } from '../../../ui/types'
import type { Practice } from '../practice'
import { on } from '../router'

const BASE = '/tiq/plugin/mcp/client'

const messages = ['text', 'image', 'file', 'plugin', 'mail', 'meeting.create', 'meeting.invite']

/** Includes a scope and a message type that the client doesn't know, like a newer server. */
const meta: McpClientMeta = {
  scopes: [
    'mcp.message.send',
    ...messages.map((name) => `mcp.message.send.${name}`),
    'mcp.file.upload',
    'mcp.calendar.read',
  ],
  pluginCodes: [
    { value: 'solitaire', label: '接龙 Sign-up list' },
    { value: 'survey', label: '问卷 Survey' },
  ],
}

/** Returns new credentials. The server doesn't store the key, because nothing signs in with it here. */
const secretOf = ({ clientCode }: McpClient) => ({
  clientCode,
  apiKey: `sk-${randomBytes(24).toString('base64url')}`,
})

export const mcp = ({ mcpClients }: Practice) => [
  on(`GET ${BASE}/meta`, () => meta),
  on(`GET ${BASE}/list`, ({ me }) => mcpClients.listOf(me)),
  on(`GET ${BASE}/:id`, ({ me, params }) => mcpClients.find(me, params.id)),
  on(`POST ${BASE}`, ({ me, body }) => secretOf(mcpClients.add(me, body as McpClientBody))),
  on(`PUT ${BASE}`, ({ me, body }) => {
    // The id finds the client and stays out of the change.
    const { id, ...more } = body as McpClientBody & { id: string }
    // The blanks come first, so a body without pluginCodes or remark clears that field, while a
    // value in the body replaces the blank.
    mcpClients.change(mcpClients.find(me, id), { pluginCodes: '', remark: '', ...more })
  }),
  on(`PUT ${BASE}/:id/status/:status`, ({ me, params }) => {
    // Any status other than "1" is stored as "0".
    mcpClients.change(mcpClients.find(me, params.id), { status: params.status === '1' ? '1' : '0' })
  }),
  on(`POST ${BASE}/:id/reset-key`, ({ me, params }) => {
    const client = mcpClients.find(me, params.id)
    // No field gets a new value here, but the store's change step still runs for the client.
    mcpClients.change(client, {})
    return secretOf(client)
  }),
  on(`DELETE ${BASE}/:id`, ({ me, params }) => {
    mcpClients.remove(mcpClients.find(me, params.id))
  }),
]
