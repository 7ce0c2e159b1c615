import { execFile } from 'node:child_process'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv, promisify } from 'node:util'

const root = join(import.meta.dirname, '..')
const sources = ['ui', 'host', 'bridge', 'dev/licences.ts', 'package.json', 'vite.config.ts'].map((name) =>
  join(root, name),
)

/** A removed file shows in the time of its folder. */
function lastChange(path: string): number {
  const entry = statSync(path)
  if (!entry.isDirectory()) return path.endsWith('.test.ts') ? 0 : entry.mtimeMs
  return Math.max(entry.mtimeMs, ...readdirSync(path).map((name) => lastChange(join(path, name))))
}

interface Form {
  config?: string
  /** "WEB" for a browser. */
  type?: 'APP' | 'WEB'
  /** Builds it as an administrator does for users, with the practice server in the settings. */
  isForUsers?: boolean
}

const practiceSettings = () => ({
  ...parseEnv(readFileSync(join(root, 'ui/.env.practice'), 'utf8')),
  VITE_TIQ_HOST: '127.0.0.1',
  VITE_TIQ_UPDATES: 'https://127.0.0.1/updates',
})

let latest: Promise<unknown> = Promise.resolve()

/** Builds the client that talks to the practice server into a folder of the project, after all that is being built. */
export function build(folder: string, form: Form = {}): Promise<void> {
  const built = latest.catch(() => {}).then(() => run(folder, form))
  latest = built
  return built
}

async function run(folder: string, { config = 'vite.config.ts', type = 'APP', isForUsers }: Form): Promise<void> {
  const mode = !isForUsers ? 'practice' : type === 'WEB' ? 'web' : 'production'
  const vite = [join(root, 'node_modules/vite/bin/vite.js'), 'build', '--app', '--mode', mode, '--config', config]
  // A test runner names another environment and hands its own build settings on, which would give another client.
  const others = Object.entries(process.env).filter(([name]) => !name.startsWith('VITE_'))
  const settings = { VITE_TYPE: type, CLIENT_BUILD: folder, NODE_ENV: 'production' }
  const env = { ...Object.fromEntries(others), ...settings, ...(isForUsers && practiceSettings()) }
  await promisify(execFile)(process.execPath, vite, { cwd: root, env }).catch(({ stdout, stderr }) => {
    throw new Error(`The practice client can't be built:\n${stdout}${stderr}`)
  })
}

/** Builds it when it is missing or older than its sources. */
async function renew(folder: string, form?: Form): Promise<string> {
  const built = statSync(join(root, folder, 'built'), { throwIfNoEntry: false })?.mtimeMs ?? 0
  if (Math.max(...sources.map(lastChange)) > built) {
    console.log('Building the practice client ...')
    await build(folder, form)
  }
  return join(root, folder)
}

/** Tells the host's script. */
export const buildPractice = async (): Promise<string> => join(await renew('dist/practice'), 'host/main.js')

let pages: Promise<string> | undefined
/** The same client for a browser. Tells the folder of its pages. */
export function buildPracticePages(): Promise<string> {
  pages ??= renew('dist/practice-web', { type: 'WEB' }).finally(() => {
    pages = undefined
  })
  return pages
}
