/*
 * Offers the interface of Electron's BrowserWindow on top of Chromium windows that are driven by
 * protocol commands. The constructor returns at once while open() creates the page, and later
 * commands wait for that page in run(). The flags for shown, minimised and maximised change
 * synchronously, and place() then carries them over to Chromium. Static fields hold the open
 * windows and the focused one, while windowEvents reports windows to the rest of the program.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindowConstructorOptions, Rectangle } from 'electron'
import { chromium, headless, type Page } from './chromium'
import { ask } from './events'
import { screen } from './screen'
import { WebContents } from './WebContents'

type State = 'normal' | 'maximized' | 'fullscreen'

/** Events of all windows, for `app`. */
export const windowEvents = new EventEmitter()

export class BrowserWindow extends EventEmitter {
  private static readonly windows = new Map<number, BrowserWindow>()
  private static focused: BrowserWindow | null = null
  private static lastId = 0

  static getAllWindows = (): BrowserWindow[] => [...BrowserWindow.windows.values()]
  static getFocusedWindow = (): BrowserWindow | null => BrowserWindow.focused
  static fromId = (id: number): BrowserWindow | null => BrowserWindow.windows.get(id) ?? null
  static fromWebContents = (page: unknown): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find(({ webContents }) => webContents === page) ?? null

  /**
   * Ids start at 1 and are not reused, as lastId only grows.
   */
  readonly id = ++BrowserWindow.lastId
  readonly webContents: WebContents
  /** Recorded for tests: true while the window's taskbar entry flashes. */
  isFlashing = false
  private readonly page: Promise<Page>
  private readonly bounds: Rectangle
  private isShown: boolean
  private isDown = false
  private isClosed = false
  private state: State = 'normal'

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super()
    const { width = 800, height = 600, show = true, webPreferences } = options
    const { size } = screen.getPrimaryDisplay()
    // Without a position the window is centred: 800 wide on a display of 1920 gives x = 560.
    const { x = (size.width - width) / 2, y = (size.height - height) / 2 } = options
    this.bounds = { x, y, width, height }
    this.isShown = show
    this.page = this.open(this.bounds)
    this.webContents = new WebContents(this.id, this.page, webPreferences?.preload)
    this.webContents.once('first-paint', () => this.emit('ready-to-show'))
    this.webContents.on('focus', () => this.takeFocus())
    this.webContents.on('blur', () => this.loseFocus())
    this.webContents.on('close', () => this.close())
    this.webContents.on('open', (url, options) => this.openFurther(url, options))
    // Registered before the event, so that listeners of 'created' already find the window in
    // getAllWindows().
    BrowserWindow.windows.set(this.id, this)
    windowEvents.emit('created', this)
    if (show) this.takeFocus()
  }

  loadURL = (url: string): Promise<void> => this.webContents.loadURL(url)

  show(): void {
    if (!this.isShown) {
      this.isShown = true
      this.place()
    }
    this.focus()
  }

  hide(): void {
    this.isShown = false
    this.loseFocus()
    this.place()
    this.emit('hide')
  }

  focus(): void {
    this.run(({ targetId }) => chromium().send('Target.activateTarget', { targetId }))
    this.takeFocus()
  }

  minimize(): void {
    this.isDown = true
    this.loseFocus()
    this.place()
  }

  restore(): void {
    this.isDown = false
    this.place()
  }

  maximize = (): void => this.setState('maximized')
  unmaximize = (): void => this.setState('normal')

  setFullScreen(on: boolean): void {
    this.setState(on ? 'fullscreen' : 'normal')
    // Going through run() delays the event until the page exists and this method has returned.
    this.run(async () => this.emit(on ? 'enter-full-screen' : 'leave-full-screen'))
  }

  // Windows don't overlap here.
  setAlwaysOnTop(): void {}
  setIgnoreMouseEvents(): void {}
  setSimpleFullScreen = (on: boolean): void => this.setFullScreen(on)
  isSimpleFullScreen = (): boolean => this.isFullScreen()

  /**
   * A maximised or fullscreen window reports the whole display. The field itself keeps the values
   * from construction.
   */
  getBounds = (): Rectangle =>
    this.state === 'normal' ? this.bounds : screen.getDisplayNearestPoint(this.bounds).bounds

  isVisible = (): boolean => this.isShown
  isFocused = (): boolean => BrowserWindow.focused === this
  isMinimized = (): boolean => this.isDown
  isMaximized = (): boolean => this.state === 'maximized'
  isFullScreen = (): boolean => this.state === 'fullscreen'
  isDestroyed = (): boolean => this.isClosed

  flashFrame(on: boolean): void {
    this.isFlashing = on
  }

  close(): void {
    // Goes ahead only if ask() returns true for 'close'. destroy() skips that question.
    if (!this.isClosed && ask(this, 'close')) this.destroy()
  }

  destroy(): void {
    // close(), the end of the page's session and the closing of the opener all lead here, so a
    // second call must do nothing.
    if (this.isClosed) return
    this.loseFocus()
    chromium().closePage(this.page)
    // Set before 'closed' is emitted, so listeners see isDestroyed() as true. From here on run()
    // also stops logging commands that fail because the page is gone.
    this.isClosed = true
    BrowserWindow.windows.delete(this.id)
    this.emit('closed')
    if (!BrowserWindow.windows.size) windowEvents.emit('all-closed')
  }

  private openFurther(url: string, options?: BrowserWindowConstructorOptions): void {
    const window = new BrowserWindow(options)
    // A window that a page has opened goes away with its opener, without being asked.
    this.once('closed', () => window.destroy())
    // Announced before the address is loaded, so listeners can set up the new window first.
    this.webContents.emit('did-create-window', window, { url })
    window.loadURL(url).catch(console.error)
  }

  private async open(bounds: Rectangle): Promise<Page> {
    const { width, height } = bounds
    const page = await chromium().openPage(bounds)
    const { windowId } = page
    // Chromium opens a new window maximised if the last one was.
    await chromium().send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } })
    await chromium().send('Browser.setContentsSize', { windowId, width, height })
    // Keeps the list of windows right when the page ends without a call of close().
    page.session.once('close', () => this.destroy())
    return page
  }

  /**
   * Runs a step once the page is open. Steps start in the order of the calls, but a later one
   * doesn't wait until an earlier one has finished.
   */
  private run(step: (page: Page) => Promise<unknown>): void {
    this.page.then(step).catch((error: unknown) => {
      if (!this.isClosed) console.error(error)
    })
  }

  private setState(state: State): void {
    this.state = state
    this.place()
  }

  /** Applies the state to Chromium's window, where hidden means minimised. Headless ones stay visible to tests. */
  private place(): void {
    const windowState = this.isShown && !this.isDown ? this.state : 'minimized'
    if (headless && windowState === 'minimized') return
    this.run(async ({ windowId }) => {
      // Chromium rejects some direct changes, such as from minimised to maximised, so each goes
      // through 'normal'. The Set drops the repeat when 'normal' is the target itself.
      for (const step of new Set(['normal', windowState] as const)) {
        await chromium().send('Browser.setWindowBounds', { windowId, bounds: { windowState: step } })
      }
    })
  }

  private takeFocus(): void {
    // Both focus() and the page's own 'focus' event lead here. The check keeps one change from
    // being reported twice.
    if (BrowserWindow.focused === this) return
    // The previous window blurs first, so two windows are never focused at once, and its 'blur'
    // listeners get null from getFocusedWindow().
    BrowserWindow.focused?.loseFocus()
    BrowserWindow.focused = this
    this.emit('focus')
  }

  private loseFocus(): void {
    // A late blur from a window that has already lost the focus must not take it from another
    // window.
    if (BrowserWindow.focused !== this) return
    BrowserWindow.focused = null
    this.emit('blur')
  }
}
