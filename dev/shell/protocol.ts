import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { CDPSession } from 'playwright'

/** A session of Chromium's debugging protocol with the browser or one of its pages. */
export type Session = Pick<CDPSession, 'send' | 'on' | 'once' | 'off'>

interface Message {
  id?: number
  sessionId?: string
  method: string
  params: unknown
  result?: unknown
  error?: { message: string }
}

/** The connection to the browser. Messages end with a zero byte and contain the id of their session. */
export class Connection {
  #lastId = 0
  #answers = new Map<number, (answer: Message) => void>()
  #sessions = new Map<string | undefined, EventEmitter>()

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    let rest: Buffer[] = []
    input.on('data', (chunk: Buffer) => {
      let start = 0
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        this.#receive(JSON.parse(Buffer.concat([...rest, chunk.subarray(start, end)]).toString()))
        rest = []
        start = end + 1
      }
      rest.push(chunk.subarray(start))
    })
  }

  session(id?: string): Session {
    const events = new EventEmitter()
    this.#sessions.set(id, events)
    return Object.assign(events, {
      send: (method: string, params?: object) => this.#send(method, params, id),
    }) as unknown as Session
  }

  #send(method: string, params: object | undefined, sessionId: string | undefined): Promise<unknown> {
    const id = ++this.#lastId
    this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    return new Promise((resolve, reject) => {
      this.#answers.set(id, ({ result, error }) =>
        error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result),
      )
    })
  }

  #endSession({ sessionId }: { sessionId: string }): void {
    this.#sessions.get(sessionId)?.emit('close')
    this.#sessions.delete(sessionId)
  }

  #receive(message: Message): void {
    if (!message.id) {
      this.#sessions.get(message.sessionId)?.emit(message.method, message.params)
      if (message.method === 'Target.detachedFromTarget') this.#endSession(message.params as { sessionId: string })
      return
    }
    this.#answers.get(message.id)?.(message)
    this.#answers.delete(message.id)
  }
}
