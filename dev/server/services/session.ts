import { randomUUID } from 'node:crypto'
import type { DeviceSession } from '../../../ui/types'
import { findByLogin, newPerson, type Person } from '../organisation'
import type { Practice } from '../practice'
import { on, onFrame, openTo } from '../router'
import { Refusal, readLanguage } from '../texts'

/** One signed-in device. */
export interface SignIn extends DeviceSession {
  token: string
  person: Person
  /** The installation that said "ready" under this sign-in. */
  uuid?: string
  ended?: boolean
}

interface Device {
  deviceId?: string
  clientName?: string
  channel?: string
  loginType?: string
  clientIp?: string
}

export class SignIns {
  private byToken = new Map<string, SignIn>()
  /** Tokens that another device has ended, with its name. */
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

  /** The sign-in behind a token, or the refusal that ends it at the client. */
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

/** Signs a device out from afar: its socket hears of it, its next call is refused. */
export function kick({ signIns, sockets }: Practice, person: Person, deviceId: string, by?: SignIn) {
  const signIn = signIns.of(person).find((candidate) => candidate.deviceId === deviceId)
  if (!signIn) throw new Refusal('NOT_FOUND')
  const newClientName = by?.clientName ?? 'Practice server'
  sockets.tell(signIn, 'other-login', { uuid: by?.uuid ?? '', kickUuid: signIn.uuid, newClientName })
  signIns.end(signIn.token, newClientName)
}

interface LoginForm extends Device {
  username: string
  password: string
  confirmPassword: string
  code: string
  uuid: string
}

export const session = (practice: Practice) => {
  const { organisation, signIns, captchas } = practice
  return [
    openTo('POST /login', ({ body, request }) => {
      const { username, password, code, uuid, deviceId, channel, clientName } = body as LoginForm
      captchas.check(uuid, code)
      const person = findByLogin(organisation, username)
      if (!person || person.password !== password) throw new Refusal('INVALID_CREDENTIALS')
      const clientIp = request.socket.remoteAddress
      const { token } = signIns.add(person, { deviceId: deviceId || undefined, channel, clientName, clientIp })
      return { token, needChangePassword: person.user.needChangePassword ?? false }
    }),

    openTo('POST /register', ({ body }) => {
      const { username, password, confirmPassword, code, uuid } = body as LoginForm
      captchas.check(uuid, code)
      if (!username || password !== confirmPassword) throw new Refusal('PARAM_INVALID')
      if (findByLogin(organisation, username)) throw new Refusal('ACCOUNT_TAKEN')
      checkPassword(practice, password)
      const person = newPerson({ loginName: username }, password)
      organisation.people.set(person.user.id, person)
    }),

    openTo('GET /checkLogin', ({ request }) => {
      signIns.require(request.headers['sa-token'])
    }),

    openTo('GET /logout', ({ request }) => signIns.end(String(request.headers['sa-token']))),

    on('GET /tiq/server/sessions/my', ({ me, signIn }) =>
      signIns
        .of(me)
        .map(({ token, person, uuid, ended, ...device }) => ({ ...device, current: token === signIn.token })),
    ),

    on('POST /tiq/server/sessions/kick', ({ me, signIn, query }) =>
      kick(practice, me, query.get('deviceId') ?? '', signIn),
    ),

    onFrame<{ lang: string }>('locale-update', ({ message, connection }) => {
      connection.language = readLanguage(message.lang)
    }),
  ]
}

export function checkPassword({ organisation }: Practice, password: string) {
  if (!new RegExp(organisation.config.passwordRegex ?? '').test(password)) throw new Refusal('WEAK_PASSWORD')
}
