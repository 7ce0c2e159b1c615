import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { setTimeout } from 'node:timers/promises'
import type { Rectangle } from 'electron'
import { mediaSwitches } from '../mediaSwitches'
import { hasSandbox } from '../sandbox'
import { Connection, type Session } from './protocol'
import { screenSwitch } from './screen'

/** True if no windows are shown on the screen. */
export const headless = process.env.CLIENT_HEADLESS === '1'
const executable = process.env.CHROMIUM ?? '/usr/bin/chromium'
const CLOSE_TIMEOUT_MS = 2000
const HEADLESS_SWITCHES = [
  '--headless',
  screenSwitch,
  // Fewer processes save a seventh of the processor time of a start.
  '--in-process-gpu',
  '--enable-features=NetworkServiceInProcess2',
  // Lets also the other displays draw more than one picture a second, but takes much processor time.
  ...(process.env.CLIENT_ALL_DISPLAYS ? ['--disable-frame-rate-limit'] : []),
]

export interface Page {
  session: Session
  targetId: string
  windowId: number
}

/** The Chromium process that shows the host's windows. It exits with this process. */
export class Chromium {
  /** Resolves to the reason. */
  readonly exited: Promise<string>
  private readonly switches: string[]
  private readonly process: ChildProcess
  private readonly connection: Connection
  private readonly browser: Session
  private readonly closing: Promise<unknown>[] = []
  private opened = 0

  constructor(profile: string) {
    silenceBrowser(profile)
    this.switches = switchesFor(profile)
    const first = headless ? '--no-startup-window' : this.appSwitch(1)
    this.process = spawn(executable, ['--remote-debugging-pipe', ...this.switches, first], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    })
    this.process.on('error', failToStart)
    this.exited = once(this.process, 'exit').then(([code, signal]) => signal ?? `exit code ${code} of ${executable}`)
    const [output, input] = this.process.stdio.slice(3) as [Writable, Readable]
    for (const pipe of [output, input]) pipe.on('error', () => {}) // the browser has exited, see `exited`
    this.connection = new Connection(output, input)
    this.browser = this.connection.session()
  }

  send: Session['send'] = (...command) => this.browser.send(...command)

  async openPage(bounds: Rectangle): Promise<Page> {
    const number = ++this.opened
    const targetId = headless ? await this.openInMemory(bounds) : await this.openAppWindow(number)
    const [{ sessionId }, { windowId }] = await Promise.all([
      this.browser.send('Target.attachToTarget', { targetId, flatten: true }),
      this.browser.send('Browser.getWindowForTarget', { targetId }),
    ])
    return { session: this.connection.session(sessionId), targetId, windowId }
  }

  closePage(page: Promise<Page>): void {
    const closed = page.then(({ session, targetId }) => {
      this.browser.send('Target.closeTarget', { targetId }).catch(() => {}) // it may be closed already, for example after Ctrl+C
      return new Promise((resolve) => session.once('close', resolve))
    })
    this.closing.push(closed)
  }

  /** Waits until all pages are closed, as they may save data on unload. */
  async close(): Promise<void> {
    await Promise.race([Promise.all(this.closing), this.exited, setTimeout(CLOSE_TIMEOUT_MS)])
    void this.browser.send('Browser.close')
    await this.exited
  }

  private async openInMemory({ x: left, y: top, ...size }: Rectangle): Promise<string> {
    const { targetId } = await this.browser.send('Target.createTarget', {
      url: 'about:blank',
      newWindow: true,
      left,
      top,
      ...size,
    })
    return targetId
  }

  /** Opens a window without browser controls. Only a command line can do that: it reaches this browser. */
  private async openAppWindow(number: number): Promise<string> {
    if (number > 1) spawn(executable, [...this.switches, this.appSwitch(number)], { stdio: 'ignore' })
    for (;;) {
      const { targetInfos } = await this.browser.send('Target.getTargets')
      const target = targetInfos.find(({ url }) => url.includes(markOf(number)))
      if (target) return target.targetId
      await setTimeout(20)
    }
  }

  private appSwitch = (number: number): string => `--app=data:text/html,<title>${markOf(number)}</title>`
}

/** Ends the host: without a browser it can show no error. */
export function failToStart({ message }: Error): never {
  console.error(`Chromium can't be started: ${message}`)
  process.exit(1)
}

let started: Chromium | undefined

/** Starts the browser with its profile in the client's data folder. */
export function startChromium(dataFolder: string): Chromium {
  started = new Chromium(join(dataFolder, 'chromium'))
  return started
}

export function chromium(): Chromium {
  if (!started) throw new Error('There are no windows before the app is ready')
  return started
}

/** Turns off Chromium's offers to translate pages and to save passwords. */
function silenceBrowser(profile: string): void {
  const preferences = join(profile, 'Default/Preferences')
  if (existsSync(preferences)) return
  mkdirSync(dirname(preferences), { recursive: true })
  writeFileSync(preferences, JSON.stringify({ translate: { enabled: false }, credentials_enable_service: false }))
}

const markOf = (number: number): string => `window-${process.pid}-${number}.`

function switchesFor(profile: string): string[] {
  const debugPort = process.env.CLIENT_DEBUG_PORT
  return [
    `--user-data-dir=${profile}`,
    '--no-first-run',
    '--password-store=basic',
    '--allow-file-access-from-files',
    '--autoplay-policy=no-user-gesture-required',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    // The host sets `backgroundThrottling: false` for its main window.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    ...mediaSwitches,
    ...(headless ? HEADLESS_SWITCHES : []),
    ...(hasSandbox() ? [] : ['--no-sandbox', '--test-type']),
    ...(debugPort ? [`--remote-debugging-port=${debugPort}`] : []),
  ]
}
