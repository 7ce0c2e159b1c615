import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Client } from '../../test/Client'
import type { World } from '../../test/world'

export const FOLDER_FILES = 2000
const WATCH_MS = 5000

/** Downloads a folder of small files. Returns the seconds that it took, and the longest task of the host and of the page. */
export async function measureFolder({ server }: World, { page, data, electron }: Client) {
  const files = Array.from({ length: FOLDER_FILES }, (_, number) => {
    const name = `file ${number}.txt`
    return { url: server.share('build', 'build', name), name: `Campaign/${name}` }
  })
  await electron(() => {
    const watch = process.getBuiltinModule('perf_hooks').monitorEventLoopDelay({ resolution: 1 })
    Object.assign(globalThis, { readLongestStop: () => watch.max / 1e6 })
    watch.enable()
  })

  const start = performance.now()
  const watched = page.evaluate((time) => globalThis.bench.watchFlood(time), WATCH_MS)
  await page.evaluate((files) => {
    for (const { url, name } of files) {
      globalThis.desktopBridge?.ipcBridge.send('save-locally', url, name, undefined, 'bench', 'Campaign')
    }
  }, files)
  const isWhole = () => {
    const names = readdirSync(join(data, 'files/bench'), { recursive: true }).map(String)
    return names.filter((name) => name.endsWith('.txt')).length === files.length
  }
  while (!isWhole()) await pause(100)
  const seconds = (performance.now() - start) / 1000

  const host = await electron(() => (globalThis as unknown as { readLongestStop: () => number }).readLongestStop())
  const { longTasks } = await watched
  return { seconds, host, page: Math.max(0, ...longTasks) }
}
