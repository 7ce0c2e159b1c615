import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

// The answer is wanted at once, but a socket only answers later: another process waits for it.
const ASK_RUNNING = `const socket = require('node:net').connect(process.argv[1], () => socket.end(process.argv[2]))
  socket.on('error', () => process.exit(1))`

type Launch = [args: string[], folder: string, data: unknown]

/** Lets one host at a time have a data folder; a later one tells the first that it was started, and with what. */
export function takeLock(dataFolder: string, data: unknown, onSecond: (...launch: Launch) => void): boolean {
  const name = createHash('sha256').update(resolve(dataFolder)).digest('hex').slice(0, 16)
  const path = join(tmpdir(), `desktop-shell-${name}.sock`)
  if (existsSync(path)) {
    const launch = JSON.stringify([process.argv, process.cwd(), data] satisfies Launch)
    if (spawnSync(process.execPath, ['-e', ASK_RUNNING, path, launch]).status === 0) return false
    rmSync(path, { force: true }) // left by a host that ended without a word
  }
  const server = createServer((socket) => {
    let launch = ''
    socket.on('data', (part) => (launch += part))
    socket.on('end', () => onSecond(...(JSON.parse(launch) as Launch)))
  })
  server.listen(path).unref()
  process.on('exit', () => rmSync(path, { force: true }))
  return true
}
