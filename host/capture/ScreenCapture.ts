import { setTimeout as pause } from 'node:timers/promises'
import type { BrowserWindow, Display, WebContents } from 'electron'
import { IpcChannel } from '../../bridge/channels'
import type { CaptureScreenSource } from '../../bridge/records'
import { pageAddress } from '../clientPages'
import { sendEvent } from '../messages'
import { bringToFront, hideWindow } from '../WindowManager'
import { createCutWindow, destroyCutWindow, showCutWindow } from './cutWindow'
import { isMacScreenPermissionError, remindMacScreenPermission } from './macScreenPermission'
import { canUserCancel, displayUnderPointer, readScreen } from './screenPicture'

const ROUTE = process.platform === 'win32' ? '/cutWin32' : '/cutLinux'

/** Closed windows and menus fade out and would be in the screenshot. The capture page takes longer to load anyway. */
const FADING_MS = 250
/** The capture has failed if its page hasn't requested the screenshot by then. */
const LOADING_MS = 30_000

/** Lets the user select a region of the screen. However it ends, the main window is shown again. */
export class ScreenCapture {
  private cutWindow: BrowserWindow | null = null
  private source: Promise<CaptureScreenSource> | undefined
  private loading: NodeJS.Timeout | undefined

  constructor(private readonly mainWindow: BrowserWindow) {}

  /** Takes the screenshot while the capture page loads. */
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
    this.source.catch((error: unknown) => this.failToRead(window, error))
  }

  /** Returns the screenshot to the capture page, then shows its window. */
  async getSource(page: WebContents): Promise<CaptureScreenSource> {
    clearTimeout(this.loading)
    if (!this.source) throw new Error('No capture is under way')
    const source = await this.source
    setImmediate(() => {
      if (this.cutWindow?.webContents === page) showCutWindow(this.cutWindow)
    })
    return source
  }

  /** Sends the region to the main page. An empty image makes that show an error. */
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

  /** Cancels a running capture at sign-out, so that the next user doesn't get its picture. */
  endSession(): void {
    if (this.cutWindow) this.cancel()
  }

  private async takePicture(display: Display, hidesMainWindow: boolean): Promise<CaptureScreenSource> {
    if (hidesMainWindow) await hideWindow(this.mainWindow)
    await pause(FADING_MS)
    return readScreen(display)
  }

  /** Ignores windows of earlier captures, which may fail while they close. */
  private fail(window: BrowserWindow, reason: unknown): void {
    if (window !== this.cutWindow) return
    console.error('Screen capture failed:', reason)
    this.finish('')
  }

  private failToRead(window: BrowserWindow, error: unknown): void {
    if (window !== this.cutWindow) return
    console.error('Failed to get screen info:', error)
    const isPermissionMissing = isMacScreenPermissionError(error)
    if (isPermissionMissing) remindMacScreenPermission(this.mainWindow)
    if (isPermissionMissing || canUserCancel()) this.cancel()
    else this.finish('')
  }

  private closeCutWindow(): void {
    const window = this.cutWindow
    // Reset before closing: the next capture may start before this window is closed.
    this.cutWindow = null
    this.source = undefined
    clearTimeout(this.loading)
    if (window) destroyCutWindow(window)
  }
}
