import { spawnSync } from 'node:child_process'
import { readdirSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const root = join(import.meta.dirname, '..')
const sources = ['ui', 'host', 'bridge', 'package.json', 'vite.config.ts'].map((name) => join(root, name))
const stamp = join(root, 'dist/practice/built')

export const practiceHost = join(root, 'dist/practice/host/main.js')

/** A removed file shows in the time of its folder. */
function lastChange(path: string): number {
  const entry = statSync(path)
  if (!entry.isDirectory()) return path.endsWith('.test.ts') ? 0 : entry.mtimeMs
  return Math.max(entry.mtimeMs, ...readdirSync(path).map((name) => lastChange(join(path, name))))
}

/** Builds the practice client when it is missing or older than its sources. */
export function buildPractice(): void {
  const built = statSync(stamp, { throwIfNoEntry: false })?.mtimeMs ?? 0
  if (Math.max(...sources.map(lastChange)) < built) return
  console.log('Building the practice client ...')
  const start = new Date()
  const vite = [join(root, 'node_modules/vite/bin/vite.js'), 'build', '--app', '--mode', 'practice']
  const { status, stdout, stderr } = spawnSync(process.execPath, vite, { cwd: root, encoding: 'utf8' })
  if (status !== 0) throw new Error(`The practice client can't be built:\n${stdout}${stderr}`)
  writeFileSync(stamp, '')
  utimesSync(stamp, start, start) // what changed during the build is built next time
}
