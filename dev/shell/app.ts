import { EventEmitter } from 'node:events'
import { homedir, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { productName, version } from '../../package.json'
import { BrowserWindow, windowEvents } from './BrowserWindow'
import { type Chromium, failToStart, startChromium } from './chromium'
import { ask } from './events'
import { takeLock } from './lock'

// In a packaged client, the folder of its resources.
Object.assign(process, { resourcesPath: dirname(process.execPath) })

const appData = process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config')

class App extends EventEmitter {
  readonly isPackaged = false
  private readonly paths = new Map([
    ['home', homedir()],
    ['temp', tmpdir()],
    ['appData', appData],
    ['userData', join(appData, 'Electron')],
  ])
  private browser: Chromium | undefined
  private ready: Promise<void> | undefined
  private isQuitting = false
  private isEnding = false

  constructor() {
    super()
    windowEvents.on('created', (window) => this.emit('browser-window-created', {}, window))
    windowEvents.on('all-closed', () => {
      if (this.isQuitting) return
      if (this.listenerCount('window-all-closed')) this.emit('window-all-closed')
      else this.quit()
    })
    for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => this.quit())
  }

  whenReady(): Promise<void> {
    this.ready ??= this.start().catch(failToStart)
    return this.ready
  }

  getName = (): string => productName
  getVersion = (): string => version
  getAppPath = (): string => dirname(process.argv[1] ?? '.')

  getPath(name: string): string {
    const path = this.paths.get(name)
    if (!path) throw new Error(`Failed to get '${name}' path`)
    return path
  }

  setPath(name: string, path: string): void {
    this.paths.set(name, path)
  }

  /** Has an effect on Windows only. */
  setAppUserModelId(): void {}

  requestSingleInstanceLock(data?: unknown): boolean {
    return takeLock(this.getPath('userData'), data, (...launch) => this.emit('second-instance', {}, ...launch))
  }

  quit(): void {
    if (this.isQuitting || !ask(this, 'before-quit')) return
    this.isQuitting = true
    for (const window of BrowserWindow.getAllWindows()) window.close()
    this.isQuitting = BrowserWindow.getAllWindows().length === 0 && ask(this, 'will-quit')
    if (this.isQuitting) this.exit()
  }

  exit(code = 0): void {
    if (this.isEnding) return
    this.isEnding = true
    this.emit('quit', {}, code)
    void Promise.resolve(this.browser?.close()).then(() => process.exit(code))
  }

  private async start(): Promise<void> {
    this.browser = startChromium(this.getPath('userData'))
    void this.browser.exited.then((reason) => {
      if (!this.isEnding) console.error(`The browser has ended unexpectedly: ${reason}.`)
      this.exit(1)
    })
    await setImmediate() // callers may add their listener after the call
    this.emit('ready')
  }
}

export const app = new App()
