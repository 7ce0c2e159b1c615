import { readFile } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import { Reply } from './router'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.mp3': 'audio/mpeg',
}

let folder = ''

/** Returns a file of the client for browsers. A request for the first page rebuilds an outdated client. */
export async function findPage(path: string, pages: () => Promise<string>): Promise<Reply | undefined> {
  if (path === '/' || !folder) folder = await pages()
  const name = path === '/' ? '/index.html' : normalize(path)
  const body = await readFile(join(folder, name)).catch(() => undefined)
  const headers = { 'Content-Type': TYPES[extname(name)] ?? 'application/octet-stream', 'Cache-Control': 'no-cache' }
  return body && new Reply(200, headers, body)
}
