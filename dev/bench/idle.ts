import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { type Client, startClient } from '../../test/Client'
import { emptyHost } from './start'

// Until everything is loaded and all animations of the start have ended.
const SETTLE_MS = 12_000
const WATCH_MS = 10_000

/** Returns the CPU time that the host and all browser processes have used so far, in milliseconds. */
async function cpuTimeOf(client: Client): Promise<number> {
  const browser = await client.context.browser()?.newBrowserCDPSession()
  const { processInfo } = (await browser?.send('SystemInfo.getProcessInfo')) ?? { processInfo: [] }
  const { user, system } = await client.electron(() => process.cpuUsage())
  return (user + system) / 1000 + processInfo.reduce((sum, { cpuTime }) => sum + cpuTime * 1000, 0)
}

/** Returns the CPU usage of an idle client, in percent of one core. */
async function watch(client: Client): Promise<number> {
  await pause(SETTLE_MS)
  const before = await cpuTimeOf(client)
  await pause(WATCH_MS)
  return (100 * ((await cpuTimeOf(client)) - before)) / WATCH_MS
}

/** Measures the client with an open chat, and for comparison a page with only a text field. */
export async function measureIdle(client: Client): Promise<{ client: number; still: number }> {
  const data = mkdtempSync(join(tmpdir(), 'bench-'))
  const empty = await startClient({ data, host: emptyHost })
  const still = await watch(empty)
  await empty.end()
  rmSync(data, { recursive: true, maxRetries: 5 })
  return { client: await watch(client), still }
}
