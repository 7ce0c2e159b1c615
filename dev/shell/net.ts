import { EventEmitter } from 'node:events'
import { Readable } from 'node:stream'
import type { ClientRequestConstructorOptions } from 'electron'

/** Returns the URL, which callers may also give in parts. */
const addressOf = ({ url, protocol, hostname, port, path }: ClientRequestConstructorOptions): string =>
  url ?? `${protocol}//${hostname}:${port ?? ''}${path}`

/** Electron's network client, implemented with Node's. That ignores the system's proxy and certificates. */
class ClientRequest extends EventEmitter {
  private readonly ending = new AbortController()

  constructor(private readonly options: ClientRequestConstructorOptions) {
    super()
  }

  end(): void {
    const { headers, method } = this.options
    const { signal } = this.ending
    fetch(addressOf(this.options), {
      method,
      signal,
      redirect: 'manual',
      headers: headers as Record<string, string>,
    }).then(
      (response) => this.answer(response),
      (error: Error) => this.fail(error),
    )
  }

  abort(): void {
    this.ending.abort()
  }

  /** Redirects are never followed: they end the request. */
  private answer({ status, statusText, headers, body }: Response): void {
    if (status >= 300 && status < 400) {
      this.emit('redirect', status, 'GET', headers.get('location') ?? '', {})
      this.fail(new Error('Redirect was cancelled'))
      return
    }
    const response = body ? Readable.fromWeb(body as import('node:stream/web').ReadableStream) : Readable.from([])
    response.on('error', () => {}) // handled by the reader, if there is one
    const head = { statusCode: status, statusMessage: statusText, headers: Object.fromEntries(headers) }
    this.emit('response', Object.assign(response, head))
  }

  private fail(error: Error): void {
    if (!this.ending.signal.aborted) this.emit('error', error.cause ?? error)
  }
}

export const net = { request: (options: ClientRequestConstructorOptions) => new ClientRequest(options) }
