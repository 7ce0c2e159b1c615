import { randomBytes } from 'node:crypto'
import type { McpClient, McpClientBody, McpClientMeta } from '../../../ui/types'
import type { Practice } from '../practice'
import { on } from '../router'
import { dateText, newId, type Person } from '../state/organisation'
import { Refusal } from '../texts'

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

const examples: Partial<McpClientBody>[] = [
  { clientName: '周报助手 Weekly report', scope: 'mcp.file.upload,mcp.message.send', remark: '每周五下午运行' },
  { clientName: 'Build notifier', scope: 'mcp.message.send' },
  { clientName: 'Survey robot', scope: 'mcp.message.send.plugin', pluginCodes: 'solitaire,survey' },
  { clientName: 'Calendar assistant', scope: 'mcp.message.send.text,mcp.calendar.read', status: '0' },
]

export const mcp = ({ organisation }: Practice) => {
  let clients: McpClient[] = []

  const add = ({ user }: Person, body: McpClientBody) => {
    const client: McpClient = {
      ...body,
      id: newId(),
      clientCode: `mcp_${randomBytes(6).toString('hex')}`,
      fromUserId: user.id,
      fromUserName: user.name,
      updateTime: dateText(),
    }
    clients.push(client)
    return client
  }
  const lilei = [...organisation.people.values()].find(({ user }) => user.loginName === 'lilei')
  for (const example of examples) {
    if (lilei) add(lilei, { clientName: '', scope: '', status: '1', ...example })
  }

  const find = (me: Person, id: string) => {
    const client = clients.find((one) => one.id === id && one.fromUserId === me.user.id)
    if (!client) throw new Refusal('NOT_FOUND')
    return client
  }
  const change = (client: McpClient, more: Partial<McpClient>) =>
    void Object.assign(client, more, { updateTime: dateText() })
  /** Returns new credentials. The server doesn't store the key, because nothing signs in with it here. */
  const secretOf = ({ clientCode }: McpClient) => ({
    clientCode,
    apiKey: `sk-${randomBytes(24).toString('base64url')}`,
  })

  return [
    on(`GET ${BASE}/meta`, () => meta),
    on(`GET ${BASE}/list`, ({ me }) => clients.filter(({ fromUserId }) => fromUserId === me.user.id)),
    on(`GET ${BASE}/:id`, ({ me, params }) => find(me, params.id)),
    on(`POST ${BASE}`, ({ me, body }) => secretOf(add(me, body as McpClientBody))),
    on(`PUT ${BASE}`, ({ me, body }) => {
      const { id, ...more } = body as McpClientBody & { id: string }
      change(find(me, id), { pluginCodes: '', remark: '', ...more })
    }),
    on(`PUT ${BASE}/:id/status/:status`, ({ me, params }) => {
      change(find(me, params.id), { status: params.status === '1' ? '1' : '0' })
    }),
    on(`POST ${BASE}/:id/reset-key`, ({ me, params }) => {
      const client = find(me, params.id)
      change(client, {})
      return secretOf(client)
    }),
    on(`DELETE ${BASE}/:id`, ({ me, params }) => {
      const gone = find(me, params.id)
      clients = clients.filter((client) => client !== gone)
    }),
  ]
}
