/*
 * Keeps the tickets behind QR code sign-ins in memory and moves them through their states.
 * create() issues an id that waits, scan() attaches a person, and confirm() turns that person into
 * a session token through the signIn callback. The other methods act on the latest code when they
 * get no id.
 */
import { randomUUID } from 'node:crypto'
import { Refusal } from '../texts'
import type { Person } from './organisation'

interface Ticket {
  status: 'WAITING' | 'SCANNED' | 'CONFIRMED' | 'CANCELLED' | 'EXPIRED'
  device: { deviceId?: string; clientName?: string }
  scannedBy?: Person
  token?: string
}

const lifetime = 300_000

/** The QR codes of the sign-in page. The control scans and confirms them in place of a phone. */
export class QrCodes {
  private tickets = new Map<string, Ticket>()
  private latest = ''

  constructor(private signIn: (person: Person, device: object) => { token: string }) {}

  create(device: Ticket['device']) {
    const id = randomUUID()
    const ticket: Ticket = { status: 'WAITING', device }
    this.tickets.set(id, ticket)
    this.latest = id
    // The timer runs for five minutes, and unref() keeps it from holding the process open.
    setTimeout(() => this.expire(id), lifetime).unref()
    return id
  }

  /** Finds a code, by default the latest. */
  find(id = this.latest) {
    const ticket = this.tickets.get(id)
    if (!ticket) throw new Refusal('QRCODE_EXPIRED')
    return ticket
  }

  scan(person: Person, id?: string) {
    Object.assign(this.find(id), { status: 'SCANNED', scannedBy: person })
  }

  confirm(id?: string) {
    const ticket = this.find(id)
    if (!ticket.scannedBy || ticket.status !== 'SCANNED') throw new Refusal('PARAM_INVALID')
    ticket.status = 'CONFIRMED'
    ticket.token = this.signIn(ticket.scannedBy, { ...ticket.device, loginType: 'qrcode' }).token
  }

  cancel(id?: string) {
    this.find(id).status = 'CANCELLED'
  }

  expire(id?: string) {
    const ticket = this.find(id)
    // A confirmed ticket keeps its status; every other one becomes EXPIRED, even a cancelled one.
    if (ticket.status !== 'CONFIRMED') ticket.status = 'EXPIRED'
  }
}
