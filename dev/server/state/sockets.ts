import type { WebSocket } from 'ws'
import type { Message, ReadyAuth, WsMessageError } from '../../../ui/types'
import { type Language, readLanguage, refusalText } from '../texts'
import type { Journal } from './journal'
import { chatIdFor, type Organisation, type Person } from './organisation'
import type { SignIn, SignIns } from './signIns'

const HAND_OVER_MS = 200

/** The WebSocket of a client. */
export class Connection {
  signIn?: SignIn
  uuid = ''
  /** The signed-in user. */
  get person() {
    return this.signIn?.ended ? undefined : this.signIn?.person
  }

  /** Ignores the client and sends nothing, although the WebSocket is open. */
  silent = false
  /** Index of the first message in the inbox that has not been sent to this client. */
  private next = 0
  private probing = false

  constructor(
    readonly socket: WebSocket,
    public language: Language,
  ) {
    // The browser answers a ping in order, so everything sent before it has arrived in the browser.
    // The page may still close before it has handled the last messages: wait a moment before counting them as received.
    socket.on('pong', (data) => setTimeout(() => this.confirm(Number(data)), HAND_OVER_MS))
  }

  private confirm(arrived: number) {
    const { signIn, person, socket } = this
    if (this.silent || !signIn || !person || socket.readyState !== socket.OPEN) return
    this.probing = false
    const next = Math.max(arrived, person.installations.get(this.uuid)?.next ?? 0)
    person.installations.set(this.uuid, { token: signIn.token, next })
    if (next < this.next) this.probe()
  }

  send(code: string, message: unknown) {
    if (!this.silent) this.socket.send(JSON.stringify({ code, message }))
  }

  refuse(code: 'ws-error' | 'send-error', errorCode: string, details: WsMessageError) {
    this.send(code, { errorCode, msg: refusalText(errorCode, this.language), ...details })
  }

  /** Continues after the last message that this installation received. A new session also receives all unread messages again. */
  start(signIn: SignIn, uuid: string, messages: Map<string, Message>, resends: boolean) {
    this.signIn = signIn
    this.uuid = uuid
    signIn.uuid = uuid
    const { inbox, installations } = signIn.person
    if (!resends) installations.set(uuid, { token: signIn.token, next: inbox.length })
    const known = installations.get(uuid)
    this.next = known?.next ?? inbox.length
    installations.set(uuid, { token: known?.token ?? '', next: this.next })
    if (known?.token !== signIn.token)
      for (const id of new Set(inbox.slice(0, this.next))) {
        const message = messages.get(id)
        if (message && isUnread(signIn.person, message)) this.send('message', message)
      }
    this.catchUp(messages)
  }

  catchUp(messages: Map<string, Message>, live = false) {
    const { person } = this
    if (!person) return
    for (; this.next < person.inbox.length; this.next++) {
      const message = messages.get(person.inbox[this.next] ?? '')
      if (!message) continue
      const notification = live && mentions(person, message)
      this.send(
        message.messageType === 'back' ? 'back' : 'message',
        notification ? { ...message, notification } : message,
      )
    }
    if (!this.probing) this.probe()
  }

  private probe() {
    this.probing = true
    if (this.socket.readyState === this.socket.OPEN) this.socket.ping(String(this.next))
  }
}

const isUnread = (person: Person, message: Message) =>
  message.fromId !== person.user.id &&
  message.messageType !== 'back' &&
  (message.timestamp ?? 0) > (person.reads.get(chatIdFor(person.user.id, message)) ?? 0)

const mentions = ({ user }: Person, { fromId, extend }: Message) =>
  fromId !== user.id && (extend?.atAll === true || extend?.atUserIds?.includes(user.id) === true)

/** All open WebSockets. */
export class Sockets {
  private connections = new Set<Connection>()
  resends = true
  receive?: (connection: Connection, code: string, message: unknown) => void

  constructor(
    private organisation: Organisation,
    private signIns: SignIns,
    private journal: Journal,
  ) {}

  open(socket: WebSocket, language: string | null, silent: boolean) {
    const connection = new Connection(socket, readLanguage(language))
    connection.silent = silent
    this.connections.add(connection)
    socket.on('close', () => this.connections.delete(connection))
    socket.on('error', () => socket.terminate())
    socket.on('message', (data) => {
      if (connection.silent) return
      const text = String(data)
      if (text === 'ping') socket.send('pong')
      else this.hear(connection, text)
    })
  }

  private hear(connection: Connection, text: string) {
    let frame: { code?: string; message?: object } | null = null
    try {
      frame = JSON.parse(text)
    } catch {
      // Not JSON: refused below like any other invalid frame.
    }
    if (!frame?.code) return connection.refuse('ws-error', 'PARSE_ERROR', {})
    const { code, message = {} } = frame
    this.journal.note(`${connection.person?.user.loginName ?? '?'} ${code}`, message)
    if (code === 'ready') this.ready(connection, message as ReadyAuth)
    else if (connection.person) this.receive?.(connection, code, message)
    else connection.refuse('ws-error', 'UNAUTHORIZED', { originalCode: code })
  }

  private ready(connection: Connection, { token, uuid }: ReadyAuth) {
    const signIn = this.signIns.find(token)
    if (signIn) connection.start(signIn, uuid, this.organisation.messages, this.resends)
    else connection.refuse('ws-error', 'UNAUTHORIZED', { originalCode: 'ready' })
  }

  of = (personId: string) => [...this.connections].filter(({ person }) => person?.user.id === personId)

  /** Sends a frame to users who are connected. Others load the change when they reconnect. */
  push(personIds: Iterable<string>, code: string, message: object) {
    const wanted = new Set(personIds)
    for (const connection of this.connections)
      if (connection.person && wanted.has(connection.person.user.id)) connection.send(code, message)
  }

  /** Delivers a chat message. The inbox keeps it for clients that are offline. */
  deliver(personId: string, messageId: string) {
    this.organisation.people.get(personId)?.inbox.push(messageId)
    for (const connection of this.of(personId)) connection.catchUp(this.organisation.messages, true)
  }

  /** Sends a frame to one device. */
  tell(signIn: SignIn, code: string, message: object) {
    for (const connection of this.connections) if (connection.signIn === signIn) connection.send(code, message)
  }
}
