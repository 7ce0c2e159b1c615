/*
 * Answers the HTTP calls to the practice server and spoils those for which a fault is set. The
 * returned listener hands a request to `answer`, which takes the fault for the call, reads the
 * body, and gets the reply from the fault itself or from `carryOut`. Only then do the remaining
 * faults delay, hold back, lose or damage that reply. Paths under `/practice/` bypass all this and
 * run control functions. The requests share `held`, through which one response waits for a later
 * one.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { deliver } from './delivery'
import { findPage } from './pages'
import type { Practice } from './practice'
import {
  allowEveryOrigin,
  findRoute,
  json,
  parseBody,
  Reply,
  type Route,
  readBody,
  refusal,
  type SignedInCall,
  Stream,
} from './router'
import type { AnswerFault } from './state/faults'
import { readLanguage } from './texts'

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

export function answerCalls(practice: Practice, routes: Route[], control: object, pages?: () => Promise<string>) {
  /** Responses that wait until the next response to the same call has been sent. */
  const held = new Map<string, () => void>()

  const carryOut = async (request: IncomingMessage, raw: Buffer, url: URL) => {
    const match = findRoute(routes, request.method ?? '', url.pathname)
    // Routes take precedence: a page is looked up only for a GET that matches none of them.
    const page = !match && pages && request.method === 'GET' && (await findPage(url.pathname, pages))
    if (page) return page
    if (!match) {
      console.warn(`No such call: ${request.method} ${url.pathname}`)
      return new Reply(404)
    }
    const call = {
      params: match.params,
      query: url.searchParams,
      body: parseBody(raw, request.headers['content-type']),
      raw,
      request,
      language: readLanguage(request.headers['accept-language']),
    } as SignedInCall
    // Noted before the sign-in is checked, so the journal also has calls that are then refused.
    practice.journal.note(`${request.method} ${url.pathname}${url.search}`, call.body)
    if (!match.found.open) {
      call.signIn = practice.signIns.require(request.headers['sa-token'])
      call.me = call.signIn.person
    }
    const data = await match.found.handle(call)
    // A handler that returns a `Reply` decides on status and headers itself; other results are
    // wrapped as `data`.
    return data instanceof Reply ? data : json({ code: 200, data })
  }

  // The first field present wins: data, redirect, status, refuse. With `refuse: { msg: 'No',
  // errorCode: 'X' }` the body is `{ code: 500, msg: 'No', data: { errorCode: 'X' } }`. Without
  // any of them the result is undefined, and the call is carried out normally.
  const spoiled = ({ status, refuse, redirect, data: other }: AnswerFault) => {
    if (other !== undefined) return json({ code: 200, data: other })
    if (redirect) return new Reply(302, { Location: redirect })
    if (status) return new Reply(status)
    const { code = 500, msg, ...data } = refuse ?? {}
    return refuse && json({ code, msg, data })
  }

  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    const url = new URL(request.url ?? '/', 'http://server')
    const name = `${request.method} ${url.pathname}`
    if (url.pathname.startsWith('/practice/'))
      return handleControl(control, url.pathname.slice(10), await readBody(request), response)

    // The name has no query, so a fault for `GET /a` also applies to `GET /a?x=1`. It is taken
    // before the body is read because it can slow down or hold the reading.
    const fault = practice.faults.answers.take(name) ?? {}
    const raw = await readBody(request, fault.slow, fault.hold === 'call' ? fault.released : undefined)
    // The client has aborted the held call.
    if (response.destroyed) return
    // A reply from `spoiled` means the handler never runs. With the faults below, the handler has
    // already done its work when the client gets a late, damaged or missing response.
    const reply =
      spoiled(fault) ?? (await carryOut(request, raw, url).catch((error: unknown) => refusal(error, request)))
    if (fault.delay) await pause(fault.delay)
    // The next call of the same name sends its response first and then wakes this one through
    // `held`.
    if (fault.swap) await new Promise<void>((resolve) => held.set(name, resolve))
    if (fault.hold === 'answer') await fault.released
    if (fault.lose) return lose(response)
    if (fault.body) await deliver(request, response, reply, fault.body)
    else if (reply instanceof Stream) await pipeline(reply.pieces, response.writeHead(reply.status, reply.headers))
    else response.writeHead(reply.status, reply.headers).end(reply.body)
    held.get(name)?.()
    held.delete(name)
  }

  return (request: IncomingMessage, response: ServerResponse) => {
    allowEveryOrigin(response)
    if (request.method === 'OPTIONS') response.writeHead(204).end()
    // The client has disconnected during its call.
    else answer(request, response).catch(() => response.destroy())
  }
}

/** Browsers repeat a call if a reused connection closes without any response. An interim response prevents that. */
function lose(response: ServerResponse) {
  response.writeProcessing(() => response.socket?.resetAndDestroy())
}

/** Runs a control function: its name is in the path, its arguments are a JSON list in the body. */
async function handleControl(control: object, name: string, raw: Buffer, response: ServerResponse) {
  const commands = control as Record<string, (...args: unknown[]) => unknown>
  try {
    // Accepts own properties only, so inherited names such as `toString` are not commands.
    if (!Object.hasOwn(commands, name)) throw new Error(`Known commands: ${Object.keys(commands).join(', ')}`)
    // An empty body means no arguments; `["emma", 3]` passes two.
    const result = await commands[name]?.(...(raw.length ? (JSON.parse(raw.toString()) as unknown[]) : []))
    response.end(`${JSON.stringify(result ?? 'done')}\n`)
  } catch (error) {
    response.writeHead(400).end(`${error instanceof Error ? error.message : error}\n`)
  }
}
