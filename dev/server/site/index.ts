import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { IpcChannel } from '../../../bridge/channels'

const page = readFileSync(new URL('index.html', import.meta.url), 'utf8').replace(
  '[]',
  JSON.stringify(Object.values(IpcChannel)),
)

/** A web application that belongs to somebody else. It shows what it was given, and asks for all that there is. */
export const showSite = (_request: IncomingMessage, response: ServerResponse) =>
  response.setHeader('Content-Type', 'text/html; charset=utf-8').end(page)
