import { spawnSync } from 'node:child_process'
import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

const root = join(import.meta.dirname, '..')
const sources = ['ui', 'host', 'bridge', 'package.json', 'vite.config.ts'].map((name) => join(root, name))

/** A removed file shows in the time of its folder. */
function lastChange(path: string): number {
  const entry = statSync(path)
  if (!entry.isDirectory()) return path.endsWith('.test.ts') ? 0 : entry.mtimeMs
  return Math.max(entry.mtimeMs, ...readdirSync(path).map((name) => lastChange(join(path, name))))
}

/** Builds the client that talks to the practice server into a folder of the project. */
export function build(folder: string, config = 'vite.config.ts'): void {
  const vite = [join(root, 'node_modules/vite/bin/vite.js'), 'build', '--app', '--mode', 'practice', '--config', config]
  // A test runner names another environment and hands its own build settings on, which would give another client.
  const others = Object.entries(process.env).filter(([name]) => !name.startsWith('VITE_'))
  const env = { ...Object.fromEntries(others), CLIENT_BUILD: folder, NODE_ENV: 'production' }
  const { status, stdout, stderr } = spawnSync(process.execPath, vite, { cwd: root, env, encoding: 'utf8' })
  if (status !== 0) throw new Error(`The practice client can't be built:\n${stdout}${stderr}`)
}

/** Builds it when it is missing or older than its sources. Tells the host's script. */
export function buildPractice(): string {
  const folder = 'dist/practice'
  const built = statSync(join(root, folder, 'built'), { throwIfNoEntry: false })?.mtimeMs ?? 0
  if (Math.max(...sources.map(lastChange)) > built) {
    console.log('Building the practice client ...')
    build(folder)
  }
  return join(root, folder, 'host/main.js')
}
