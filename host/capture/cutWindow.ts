import { BrowserWindow, type Display } from 'electron'
import { keepOnClientPages, refuseNewWindows } from '../clientPages'
import { isMacOS, WINDOW_DEFAULTS } from '../config'

/** Leaving full screen is an animation that may end without a word. */
const LEAVING_MS = 300

/** A sheet of glass as large as the display. Nobody sees it before it has its picture. */
export function createCutWindow({ bounds }: Display): BrowserWindow {
  const window = new BrowserWindow({
    ...bounds,
    useContentSize: true,
    show: false,
    frame: false,
    hasShadow: false,
    transparent: true,
    movable: false,
    // Linux keeps a window of fixed size as it is, also in full screen.
    resizable: process.platform === 'linux',
    minimizable: false,
    maximizable: false,
    alwaysOnTop: true,
    skipTaskbar: true,
    autoHideMenuBar: true,
    // What is written on the picture has no font of its own.
    webPreferences: { ...WINDOW_DEFAULTS, defaultFontFamily: { standard: 'Arial' } },
  })
  keepOnClientPages(window)
  refuseNewWindows(window)
  return window
}

export function showCutWindow(window: BrowserWindow): void {
  window.show()
  if (isMacOS) window.setSimpleFullScreen(true)
  else window.setFullScreen(true)
  // On Linux panels lie above a window that is merely on top.
  window.setAlwaysOnTop(true, 'screen-saver')
}

/** The desktop is free at once, whatever the window still has to do. */
export function destroyCutWindow(window: BrowserWindow): void {
  if (window.isDestroyed()) return
  try {
    window.setIgnoreMouseEvents(true)
    window.hide()
  } catch (error) {
    console.error('Failed to hide screenshot window:', error)
  }
  const destroy = (): void => window.destroy()
  const isSimple = isMacOS && window.isSimpleFullScreen()
  if (isSimple || window.isFullScreen()) {
    window.once('leave-full-screen', destroy)
    const patience = setTimeout(destroy, LEAVING_MS)
    window.once('closed', () => clearTimeout(patience))
    if (isSimple) window.setSimpleFullScreen(false)
    else window.setFullScreen(false)
  } else destroy()
}
