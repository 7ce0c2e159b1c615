import { execFile } from 'node:child_process'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv, promisify } from 'node:util'

const root = join(import.meta.dirname, '..')
const sources = [
  'ui',
  'host',
  'bridge',
  'dev/shell',
  'dev/mediaSwitches.ts',
  'dev/sandbox.ts',
  'dev/licences.ts',
  'package.json',
  'vite.config.ts',
].map((name) => join(root, name))

/** Returns the time of the latest change. Deleting a file changes the time of its folder. */
function lastChange(path: string): number {
  const entry = statSync(path)
  if (!entry.isDirectory()) return path.endsWith('.test.ts') ? 0 : entry.mtimeMs
  return Math.max(entry.mtimeMs, ...readdirSync(path).map((name) => lastChange(join(path, name))))
}

interface Form {
  config?: string
  /** "WEB" builds the client for browsers. */
  type?: 'APP' | 'WEB'
  /** Builds the client as administrators do, with the practice server in its settings. */
  isForUsers?: boolean
}

const practiceSettings = () => ({
  ...parseEnv(readFileSync(join(root, 'ui/.env.practice'), 'utf8')),
  VITE_TIQ_HOST: '127.0.0.1',
  VITE_TIQ_UPDATES: 'https://127.0.0.1/updates',
})

let latest: Promise<unknown> = Promise.resolve()

/** Builds the client for the practice server into a folder of the project. Only one build runs at a time. */
export function build(folder: string, form: Form = {}): Promise<void> {
  const built = latest.catch(() => {}).then(() => run(folder, form))
  latest = built
  return built
}

async function run(folder: string, { config = 'vite.config.ts', type = 'APP', isForUsers }: Form): Promise<void> {
  const mode = !isForUsers ? 'practice' : type === 'WEB' ? 'web' : 'production'
  const vite = [join(root, 'node_modules/vite/bin/vite.js'), 'build', '--app', '--mode', mode, '--config', config]
  // Vitest sets NODE_ENV and the build settings for its own processes. They must not change this client.
  const others = Object.entries(process.env).filter(([name]) => !name.startsWith('VITE_'))
  const settings = { VITE_TYPE: type, CLIENT_BUILD: folder, NODE_ENV: 'production' }
  const env = { ...Object.fromEntries(others), ...settings, ...(isForUsers && practiceSettings()) }
  await promisify(execFile)(process.execPath, vite, { cwd: root, env }).catch(({ stdout, stderr }) => {
    throw new Error(`The practice client can't be built:\n${stdout}${stderr}`)
  })
}

/** Builds the client if it is missing or older than its sources. */
async function buildIfOutdated(folder: string, form?: Form): Promise<string> {
  const built = statSync(join(root, folder, 'built'), { throwIfNoEntry: false })?.mtimeMs ?? 0
  if (Math.max(...sources.map(lastChange)) > built) {
    console.log('Building the practice client ...')
    await build(folder, form)
  }
  return join(root, folder)
}

/** Builds the desktop client if necessary. Returns the path of the host's script. */
export const buildPractice = async (): Promise<string> => join(await buildIfOutdated('dist/practice'), 'host/main.js')

let pages: Promise<string> | undefined
/** Builds the client for browsers if necessary. Returns the folder of its pages. */
export function buildPracticePages(): Promise<string> {
  pages ??= buildIfOutdated('dist/practice-web', { type: 'WEB' }).finally(() => {
    pages = undefined
  })
  return pages
}
