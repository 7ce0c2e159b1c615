import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { IpcChannel } from '../../../bridge/channels'

const page = readFileSync(new URL('index.html', import.meta.url), 'utf8').replace(
  '[]',
  JSON.stringify(Object.values(IpcChannel)),
)

/** An external web application. Its page shows the data that it received, and tries to get more. */
export const showSite = (_request: IncomingMessage, response: ServerResponse) =>
  response.setHeader('Content-Type', 'text/html; charset=utf-8').end(page)
