import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const FETCH_LIMIT_MS = 60_000
const DAY_MS = 86_400_000
const home = dirname(createRequire(import.meta.url).resolve('electron/package.json'))
const failure = join(home, 'not-fetched')

function findElectron(): string | undefined {
  const name = join(home, 'path.txt')
  if (!existsSync(name)) return undefined
  const folder = process.env.ELECTRON_OVERRIDE_DIST_PATH ?? join(home, 'dist')
  return [join(folder, readFileSync(name, 'utf8'))].find(existsSync)
}

/** Downloads Electron's binary. After a failure it isn't tried again for a day, so that later starts don't wait. */
function fetchElectron(): void {
  const failedAt = statSync(failure, { throwIfNoEntry: false })?.mtimeMs ?? 0
  if (Date.now() - failedAt < DAY_MS) return
  console.log('Fetching Electron, for a minute at most ...')
  const install = [join(home, 'install.js')]
  const { status } = spawnSync(process.execPath, install, { stdio: 'ignore', timeout: FETCH_LIMIT_MS })
  if (status !== 0) writeFileSync(failure, '')
}

/** Returns the path of Electron's binary, and downloads it if necessary. Undefined if it isn't available. */
export function prepareElectron(): string | undefined {
  if (!findElectron()) fetchElectron()
  return findElectron()
}
