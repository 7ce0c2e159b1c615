import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

// Electron's function is synchronous, but sockets aren't: another process connects, and this one waits for it.
const ASK_RUNNING = `const socket = require('node:net').connect(process.argv[1], () => socket.end(process.argv[2]))
  socket.on('error', () => process.exit(1))`

type Launch = [args: string[], folder: string, data: unknown]

/** Returns true if no other host uses the data folder. Otherwise notifies that host of this launch. */
export function takeLock(dataFolder: string, data: unknown, onSecond: (...launch: Launch) => void): boolean {
  const name = createHash('sha256').update(resolve(dataFolder)).digest('hex').slice(0, 16)
  const path = join(tmpdir(), `desktop-shell-${name}.sock`)
  if (existsSync(path)) {
    const launch = JSON.stringify([process.argv, process.cwd(), data] satisfies Launch)
    if (spawnSync(process.execPath, ['-e', ASK_RUNNING, path, launch]).status === 0) return false
    rmSync(path, { force: true }) // left over from a crash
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
