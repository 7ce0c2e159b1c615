/*
 * Signs people in and out, registers them and manages their devices. Login and registration check
 * the captcha before anything else. A login adds a sign-in and returns its token, which later
 * calls send in the sa-token header. Kicking tells the device first and then ends its sign-in.
 */
import type { Practice } from '../practice'
import { on, onFrame, openTo } from '../router'
import { findByLogin, newPerson, type Person } from '../state/organisation'
import type { Device, SignIn } from '../state/signIns'
import { Refusal, readLanguage } from '../texts'

/** Signs a device out: its WebSocket receives a frame and its next call is refused. */
export function kick({ signIns, sockets }: Practice, person: Person, deviceId: string, by?: SignIn) {
  // The search covers just this person's sign-ins, so a device id of someone else gives NOT_FOUND.
  const signIn = signIns.of(person).find((candidate) => candidate.deviceId === deviceId)
  if (!signIn) throw new Refusal('NOT_FOUND')
  const newClientName = by?.clientName ?? 'Practice server'
  // The frame goes out while the sign-in still exists. Without a kicking device, the server's own
  // name is shown.
  sockets.tell(signIn, 'other-login', { uuid: by?.uuid ?? '', kickUuid: signIn.uuid, newClientName })
  signIns.end(signIn.token, newClientName)
}

/**
 * Login and registration share this shape, though each reads just some of the fields.
 */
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
      // An unknown name and a wrong password get the same refusal, so the answer doesn't tell
      // which one was wrong.
      if (!person || person.password !== password) throw new Refusal('INVALID_CREDENTIALS')
      const clientIp = request.socket.remoteAddress
      const { token } = signIns.add(person, { deviceId: deviceId || undefined, channel, clientName, clientIp })
      return { token, needChangePassword: person.user.needChangePassword ?? false }
    }),

    openTo('POST /register', ({ body }) => {
      const { username, password, confirmPassword, code, uuid } = body as LoginForm
      captchas.check(uuid, code)
      if (!username || password !== confirmPassword) throw new Refusal('PARAM_INVALID')
      // Sign-in finds people by login name, so a name must stay unique.
      if (findByLogin(organisation, username)) throw new Refusal('ACCOUNT_TAKEN')
      checkPassword(practice, password)
      // Registration gives no token, so the new person still has to log in.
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
      // The language belongs to the connection, so two devices of one person can differ.
      connection.language = readLanguage(message.lang)
    }),
  ]
}

/**
 * The pattern is read at each call, so a changed rule applies at once. A missing pattern accepts
 * each password, and one without anchors may match anywhere in it.
 */
export function checkPassword({ organisation }: Practice, password: string) {
  if (!new RegExp(organisation.config.passwordRegex ?? '').test(password)) throw new Refusal('WEAK_PASSWORD')
}
