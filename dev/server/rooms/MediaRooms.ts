import { randomUUID } from 'node:crypto'
import type { Member } from './Member'

export interface Ticket {
  room: string
  userId: string
}

/** The media rooms of calls and meetings. Their server starts with the first of them. */
export class MediaRooms {
  /** What clients meet there: nobody answers those who come, or the whole server is gone. */
  mood: 'open' | 'silent' | 'gone' = 'open'
  readonly members = new Set<Member>()
  private readonly tickets = new Map<string, Ticket>()
  private door?: Promise<{ address: string; close: () => void }>

  constructor(private readonly host: string) {}

  async open() {
    this.door ??= import('./door').then(({ openDoor }) => openDoor(this.host, this))
    return (await this.door).address
  }

  async close() {
    ;(await this.door)?.close()
  }

  /** The token that lets a user into a room. */
  admit(userId: string, room: string) {
    const token = randomUUID()
    this.tickets.set(token, { room, userId })
    return token
  }

  findTicket = (token: string | null) => this.tickets.get(token ?? '')
}
