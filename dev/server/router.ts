import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import type { Message, SaResult } from '../../ui/types'
import type { Person } from './state/organisation'
import type { SignIn } from './state/signIns'
import type { Connection } from './state/sockets'
import { type Language, Refusal, readLanguage, refusalNumber, refusalText } from './texts'

type ParamNames<Path> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | ParamNames<`/${Rest}`>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never

export interface Call<Param extends string = string> {
  params: Record<Param, string>
  query: URLSearchParams
  /** The parsed JSON body; undefined when the body is empty. */
  body: unknown
  raw: Buffer
  request: IncomingMessage
  language: Language
}

export interface SignedInCall<Param extends string = string> extends Call<Param> {
  me: Person
  signIn: SignIn
}

export interface Route {
  method: string
  segments: string[]
  open: boolean
  handle(call: SignedInCall): unknown
}

const route =
  (open: boolean) =>
  (address: string, handle: (call: never) => unknown): Route => {
    const [method = '', path = ''] = address.split(' ')
    return { method, segments: path.split('/').slice(1), open, handle: handle as Route['handle'] }
  }

/** A call that needs a session. */
export const on = route(false) as <Address extends string>(
  address: Address,
  handle: (call: SignedInCall<ParamNames<Address>>) => unknown,
) => Route

/** A call that needs no session. */
export const openTo = route(true) as <Address extends string>(
  address: Address,
  handle: (call: Call<ParamNames<Address>>) => unknown,
) => Route

/** A frame from the WebSocket of a signed-in client. */
export interface Frame<Content> {
  me: Person
  message: Content
  connection: Connection
}

export interface FrameRoute {
  code: string
  take(frame: Frame<unknown>): unknown
}

/** Handles the frames with this code. A thrown `Refusal` is sent back as "send-error". */
export const onFrame = <Content = Message>(code: string, take: (frame: Frame<Content>) => unknown) =>
  ({ code, take }) as FrameRoute

/** A response that is not wrapped in the JSON envelope. */
export class Reply {
  constructor(
    readonly status: number,
    readonly headers: OutgoingHttpHeaders = {},
    readonly body?: Uint8Array | string,
  ) {}
}

/** A response that is sent piece by piece. */
export class Stream extends Reply {
  constructor(
    type: string,
    readonly pieces: AsyncIterable<Uint8Array | string>,
  ) {
    super(200, { 'Content-Type': type })
  }
}

/** The JSON envelope, in some responses with additional fields. */
export const json = <Envelope extends SaResult>(envelope: Envelope) =>
  new Reply(200, { 'Content-Type': 'application/json; charset=utf-8' }, JSON.stringify(envelope))

/** Finds the route of a call. A fixed segment wins over a parameter: "users/my" over "users/:id". */
export function findRoute(routes: Route[], method: string, path: string) {
  const asked = path.split('/').slice(1)
  const fits = routes.filter(
    ({ method: own, segments }) =>
      own === method &&
      segments.length === asked.length &&
      segments.every((segment, place) => segment.startsWith(':') || segment === asked[place]),
  )
  const wildcards = (found: Route) => found.segments.filter((segment) => segment.startsWith(':')).length
  const found = fits.sort((one, other) => wildcards(one) - wildcards(other))[0]
  if (!found) return
  const params = found.segments.flatMap((segment, place) =>
    segment.startsWith(':') ? [[segment.slice(1), decodeURIComponent(asked[place] ?? '')]] : [],
  )
  return { found, params: Object.fromEntries(params) as Record<string, string> }
}

/** Reads the body, which is also the client's upload progress: at once, over `time`, or only half of it until `released`. */
export async function readBody(request: IncomingMessage, time = 0, released?: Promise<void>) {
  const start = Date.now()
  const length = Number(request.headers['content-length'])
  const pieces: Buffer[] = []
  let size = 0
  for await (const piece of request) {
    pieces.push(piece as Buffer)
    size += (piece as Buffer).length
    const early = start + (size / length) * time - Date.now()
    if (early > 0) await pause(early)
    if (size > length / 2) await released
  }
  await released
  return Buffer.concat(pieces)
}

export function parseBody(raw: Buffer, type: string | undefined): unknown {
  if (raw.length === 0 || !type?.includes('json')) return
  try {
    return JSON.parse(raw.toString())
  } catch {
    throw new Refusal('PARAM_INVALID')
  }
}

export function refusal(error: unknown, request: IncomingMessage) {
  if (!(error instanceof Refusal)) console.error(error)
  const { errorCode, details } = error instanceof Refusal ? error : { errorCode: 'INTERNAL_ERROR', details: {} }
  const msg = refusalText(errorCode, readLanguage(request.headers['accept-language']))
  const data = { errorCode, traceId: request.headers['x-trace-id'], ...details }
  return json({ code: refusalNumber(errorCode), msg, data })
}

/** The packaged client loads its pages from files, so every request is cross-origin. */
export function allowEveryOrigin(response: ServerResponse) {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE')
  response.setHeader(
    'Access-Control-Allow-Headers',
    'Accept, Content-Type, Accept-Language, X-Trace-Id, sa-token, file-hash, Range',
  )
  response.setHeader('Access-Control-Expose-Headers', 'Content-Length, Content-Range')
  response.setHeader('Access-Control-Max-Age', '7200')
}
