/*
 * Keeps the clients of all users in one list and finds them by their creator, so the id of another
 * user's client is reported as not found. Changing and removing take the client object itself and
 * do not check its owner, so callers get it from find first.
 */
import { randomBytes } from 'node:crypto'
import type { McpClient, McpClientBody } from '../../../ui/types'
import { Refusal } from '../texts'
import { dateText, newId, type Person } from './organisation'

/** The access of external agents. */
export class McpClients {
  private clients: McpClient[] = []

  add({ user }: Person, body: McpClientBody): McpClient {
    // The body is spread first, so that it cannot override the generated fields.
    const client: McpClient = {
      ...body,
      id: newId(),
      clientCode: `mcp_${randomBytes(6).toString('hex')}`,
      fromUserId: user.id,
      fromUserName: user.name,
      updateTime: dateText(),
    }
    this.clients.push(client)
    return client
  }

  listOf = (me: Person): McpClient[] => this.clients.filter(({ fromUserId }) => fromUserId === me.user.id)

  find(me: Person, id: string): McpClient {
    const client = this.listOf(me).find((one) => one.id === id)
    if (!client) throw new Refusal('NOT_FOUND')
    return client
  }

  /**
   * Changes the stored object in place. The new update time wins over one in the given fields.
   */
  change(client: McpClient, more: Partial<McpClient>): void {
    Object.assign(client, more, { updateTime: dateText() })
  }

  remove(client: McpClient): void {
    // Compares by identity, so a copy of a client removes nothing.
    this.clients = this.clients.filter((one) => one !== client)
  }
}
