import { type ChildProcess, spawn } from 'node:child_process'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { prepareBrowser } from './browser'
import { prepareElectron } from './electron'
import { mediaSwitches } from './mediaSwitches'
import { hasSandbox } from './sandbox'

const root = join(import.meta.dirname, '..')
const { env } = process

/** Starts the practice client in Electron, or in Chromium if Electron isn't available or there is no display. */
export function openClient(host: string): ChildProcess {
  const hasDisplay = process.platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY)
  if (!hasDisplay) env.CLIENT_HEADLESS = '1'
  env.CLIENT_DATA ??= join(root, 'dist/practice-data')

  const electron = chooseElectron()
  if (electron) return spawn(electron, [...electronSwitches(), host], { stdio: 'inherit' })

  prepareBrowser()
  const client = spawn(process.execPath, [host], {
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    env: env.CLIENT_HEADLESS === '1' ? { CLIENT_DEBUG_PORT: '9222', ...env } : env,
  })
  if (env.CLIENT_HEADLESS === '1') void printInspectorAddress(client, env.CLIENT_DEBUG_PORT ?? '9222')
  return client
}

function chooseElectron(): string | undefined {
  if (env.CLIENT_HEADLESS === '1' || env.CLIENT_SHELL === 'chromium') return undefined
  const electron = prepareElectron()
  if (electron) return electron
  if (env.CLIENT_SHELL === 'electron') throw new Error("Electron's binary is missing and can't be fetched.")
  console.log("Electron can't be fetched here, so the client runs on Chromium.")
  return undefined
}

const electronSwitches = (): string[] => [
  ...mediaSwitches,
  ...(env.CLIENT_DEBUG_PORT ? [`--remote-debugging-port=${env.CLIENT_DEBUG_PORT}`] : []),
  ...(hasSandbox() ? [] : ['--no-sandbox']),
]

/** Prints the address of a page that shows the headless window and passes on clicks and keys. */
async function printInspectorAddress(client: ChildProcess, port: string): Promise<void> {
  const address = `127.0.0.1:${port}`
  while (client.exitCode === null) {
    await setTimeout(200)
    const pages = await fetch(`http://${address}/json/list`).then(
      (answer) => answer.json(),
      () => [],
    )
    const page = (pages as { type: string; id: string; url: string }[]).find(
      ({ type, url }) => type === 'page' && url !== 'about:blank',
    )
    if (!page) continue
    console.log(`The client runs without a display. See and use it in a browser on this machine:
  http://${address}/devtools/inspector.html?ws=${address}/devtools/page/${page.id}`)
    return
  }
}
