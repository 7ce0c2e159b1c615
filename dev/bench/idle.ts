import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { type Client, startClient } from '../../test/Client'
import { emptyHost } from './start'

// By then all has been loaded, and what moves to greet the user has come to rest.
const SETTLE_MS = 12_000
const WATCH_MS = 10_000

/** Milliseconds that the client's host and all processes of its browser have computed so far. */
async function computingTime(client: Client): Promise<number> {
  const browser = await client.context.browser()?.newBrowserCDPSession()
  const { processInfo } = (await browser?.send('SystemInfo.getProcessInfo')) ?? { processInfo: [] }
  const { user, system } = await client.electron(() => process.cpuUsage())
  return (user + system) / 1000 + processInfo.reduce((sum, { cpuTime }) => sum + cpuTime * 1000, 0)
}

/** How much of one processor core is busy, in percent, while nobody touches the client. */
async function watch(client: Client): Promise<number> {
  await pause(SETTLE_MS)
  const before = await computingTime(client)
  await pause(WATCH_MS)
  return (100 * ((await computingTime(client)) - before)) / WATCH_MS
}

/** A client with an open chat, and a still page with one field to type in. */
export async function measureIdle(client: Client): Promise<{ client: number; still: number }> {
  const data = mkdtempSync(join(tmpdir(), 'bench-'))
  const empty = await startClient({ data, host: emptyHost })
  const still = await watch(empty)
  await empty.end()
  rmSync(data, { recursive: true, maxRetries: 5 })
  return { client: await watch(client), still }
}
