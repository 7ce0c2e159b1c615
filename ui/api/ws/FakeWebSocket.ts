/** Stands for the browser's WebSocket in tests, which play the server through it. */
export class FakeWebSocket {
  static readonly CONNECTING = 0
  static readonly OPEN = 1
  static readonly CLOSING = 2
  static readonly CLOSED = 3
  static all: FakeWebSocket[] = []
  static refuse?: Error

  static get last(): FakeWebSocket {
    const last = FakeWebSocket.all.at(-1)
    if (!last) throw new Error('no socket was opened')
    return last
  }

  static reset(): void {
    FakeWebSocket.all = []
    FakeWebSocket.refuse = undefined
  }

  readyState = FakeWebSocket.CONNECTING
  sent: string[] = []
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onerror?: () => void
  onclose?: (event: { reason: string }) => void

  constructor(readonly url: string) {
    if (FakeWebSocket.refuse) throw FakeWebSocket.refuse
    FakeWebSocket.all.push(this)
  }

  get codes(): string[] {
    return this.sent.map((text) => (text.startsWith('{') ? JSON.parse(text).code : text))
  }

  send(text: string): void {
    this.sent.push(text)
  }

  close(): void {
    this.readyState = FakeWebSocket.CLOSING
  }

  /** The server accepts; what the client does then is over when this resolves. */
  async accept(): Promise<void> {
    this.readyState = FakeWebSocket.OPEN
    this.onopen?.()
    for (let turn = 0; turn < 5; turn += 1) await Promise.resolve()
  }

  say(frame: unknown): void {
    this.onmessage?.({ data: typeof frame === 'string' ? frame : JSON.stringify(frame) })
  }

  drop(reason = ''): void {
    this.readyState = FakeWebSocket.CLOSED
    this.onclose?.({ reason })
  }

  /** What a browser reports when nobody answers. */
  fail(): void {
    this.readyState = FakeWebSocket.CLOSED
    this.onerror?.()
    this.onclose?.({ reason: '' })
  }
}
