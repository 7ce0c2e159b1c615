import { setTimeout as pause } from 'node:timers/promises'
import type { BrowserWindow, Display, WebContents } from 'electron'
import { IpcChannel } from '../../bridge/channels'
import type { CaptureScreenSource } from '../../bridge/records'
import { pageAddress } from '../clientPages'
import { sendEvent } from '../messages'
import { bringToFront, hideWindow } from '../WindowManager'
import { createCutWindow, destroyCutWindow, showCutWindow } from './cutWindow'
import { isMacScreenPermissionError, remindMacScreenPermission } from './macScreenPermission'
import { displayUnderPointer, isUserAsked, readScreen } from './screenPicture'

const ROUTE = process.platform === 'win32' ? '/cutWin32' : '/cutLinux'

/** Windows and menus fade away, and until then they would be in the picture. The page takes longer to load. */
const FADING_MS = 250
/** A page that has not asked for its picture by then never will. */
const LOADING_MS = 10_000

/** Lets the user cut a region out of the screen. However that ends, the desktop is free and the main window is back. */
export class ScreenCapture {
  private cutWindow: BrowserWindow | null = null
  private source: Promise<CaptureScreenSource> | undefined
  private loading: NodeJS.Timeout | undefined

  constructor(private readonly mainWindow: BrowserWindow) {}

  /** The picture is taken while the page loads. */
  start(hidesMainWindow: boolean): void {
    this.closeCutWindow()
    const display = displayUnderPointer()
    const window = createCutWindow(display)
    this.cutWindow = window
    const fail = (reason: unknown): void => this.fail(window, reason)
    window.once('closed', () => {
      if (window === this.cutWindow) this.cancel()
    })
    window.once('unresponsive', () => fail('unresponsive'))
    window.webContents.once('render-process-gone', (_event, { reason }) => fail(reason))
    window.loadURL(pageAddress(ROUTE)).catch(fail)
    this.loading = setTimeout(() => fail('not loaded'), LOADING_MS)
    this.source = this.takePicture(display, hidesMainWindow)
    this.source.catch((error: unknown) => this.refuse(window, error))
  }

  /** The page gets its picture, and only then is the page in anybody's way. */
  async hand(page: WebContents): Promise<CaptureScreenSource> {
    clearTimeout(this.loading)
    if (!this.source) throw new Error('No capture is under way')
    const source = await this.source
    setImmediate(() => {
      if (this.cutWindow?.webContents === page) showCutWindow(this.cutWindow)
    })
    return source
  }

  /** The main page takes an empty image for a failure, and tells the user. */
  finish(imageDataUrl: string): void {
    if (!this.cutWindow) return
    this.closeCutWindow()
    sendEvent(this.mainWindow, IpcChannel.CAPTURED_IMAGE, imageDataUrl)
    bringToFront(this.mainWindow)
  }

  cancel(): void {
    this.closeCutWindow()
    bringToFront(this.mainWindow)
  }

  /** The next user must not get the picture. */
  endSession(): void {
    if (this.cutWindow) this.cancel()
  }

  private async takePicture(display: Display, hidesMainWindow: boolean): Promise<CaptureScreenSource> {
    if (hidesMainWindow) await hideWindow(this.mainWindow)
    await pause(FADING_MS)
    return readScreen(display)
  }

  /** Whatever becomes of a window that has ended says nothing about the next one. */
  private fail(window: BrowserWindow, reason: unknown): void {
    if (window !== this.cutWindow) return
    console.error('Screen capture failed:', reason)
    this.finish('')
  }

  private refuse(window: BrowserWindow, error: unknown): void {
    if (window !== this.cutWindow) return
    console.error('Failed to get screen info:', error)
    const isPermissionMissing = isMacScreenPermissionError(error)
    if (isPermissionMissing) remindMacScreenPermission(this.mainWindow)
    if (isPermissionMissing || isUserAsked()) this.cancel()
    else this.finish('')
  }

  private closeCutWindow(): void {
    const window = this.cutWindow
    // At once: the next window may be there before this one is gone.
    this.cutWindow = null
    this.source = undefined
    clearTimeout(this.loading)
    if (window) destroyCutWindow(window)
  }
}
