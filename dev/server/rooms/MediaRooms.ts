import { randomUUID } from 'node:crypto'
import type { Member, Ticket } from './Member'

/** The media rooms of calls and meetings. Their server starts with the first room. */
export class MediaRooms {
  /** Whether the media server works, doesn't respond to new clients, or is gone. */
  state: 'open' | 'silent' | 'gone' = 'open'
  readonly members = new Set<Member>()
  private readonly tickets = new Map<string, Ticket>()
  private signalling?: Promise<{ address: string; close: () => void }>

  constructor(private readonly host: string) {}

  async open() {
    this.signalling ??= import('./signalling').then(({ startSignalling }) => startSignalling(this.host, this))
    return (await this.signalling).address
  }

  async close() {
    ;(await this.signalling)?.close()
  }

  /** Returns a token that admits a user to a room. */
  admit(userId: string, room: string) {
    const token = randomUUID()
    this.tickets.set(token, { room, userId })
    return token
  }

  findTicket = (token: string | null) => this.tickets.get(token ?? '')
}
