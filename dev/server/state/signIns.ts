import { randomUUID } from 'node:crypto'
import type { DeviceSession } from '../../../ui/types'
import { Refusal } from '../texts'
import type { Person } from './organisation'

/** One signed-in device. */
export interface SignIn extends DeviceSession {
  token: string
  person: Person
  /** The installation that connected with this token. */
  uuid?: string
  ended?: boolean
}

export interface Device {
  deviceId?: string
  clientName?: string
  channel?: string
  loginType?: string
  clientIp?: string
}

export class SignIns {
  private byToken = new Map<string, SignIn>()
  /** Names of the devices that ended a session, by its token. */
  private kicked = new Map<string, string>()

  add(person: Person, { deviceId = randomUUID(), channel = 'pc', loginType = 'password', ...device }: Device = {}) {
    for (const earlier of this.of(person)) if (earlier.deviceId === deviceId) this.end(earlier.token)
    const signIn: SignIn = {
      token: randomUUID(),
      person,
      deviceId,
      channel,
      loginType,
      ...device,
      lastActiveAt: Date.now(),
    }
    this.byToken.set(signIn.token, signIn)
    return signIn
  }

  of = (person: Person) => [...this.byToken.values()].filter((signIn) => signIn.person === person)

  find(token: string | string[] | undefined) {
    const signIn = this.byToken.get(String(token))
    if (signIn) signIn.lastActiveAt = Date.now()
    return signIn
  }

  /** Returns the session of a token. Without one the client is refused and signs out. */
  require(token: string | string[] | undefined) {
    const kickedByDevice = this.kicked.get(String(token))
    const signIn = this.find(token)
    if (!signIn) throw new Refusal('UNAUTHORIZED', kickedByDevice ? { kickedByDevice } : {})
    return signIn
  }

  end(token: string, kickedByDevice?: string) {
    const signIn = this.byToken.get(token)
    if (signIn) signIn.ended = true
    this.byToken.delete(token)
    if (kickedByDevice) this.kicked.set(token, kickedByDevice)
  }
}
