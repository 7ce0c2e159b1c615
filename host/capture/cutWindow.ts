import { BrowserWindow, type Display } from 'electron'
import { keepOnClientPages, refuseNewWindows } from '../clientPages'
import { isMacOS, WINDOW_DEFAULTS } from '../config'

/** Leaving full screen is animated, and its event may never come. */
const LEAVING_MS = 300

/** Creates a transparent window of the display's size. It is shown once its page has the screenshot. */
export function createCutWindow({ bounds }: Display): BrowserWindow {
  const window = new BrowserWindow({
    ...bounds,
    useContentSize: true,
    show: false,
    frame: false,
    hasShadow: false,
    transparent: true,
    movable: false,
    // On Linux a window that can't be resized can't become full screen either.
    resizable: process.platform === 'linux',
    minimizable: false,
    maximizable: false,
    alwaysOnTop: true,
    skipTaskbar: true,
    autoHideMenuBar: true,
    // For text that the user adds to the screenshot.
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
  // Above the panels of Linux desktops too.
  window.setAlwaysOnTop(true, 'screen-saver')
}

/** Hides the window at once, as leaving full screen before it can be closed takes a moment. */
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
    const timeout = setTimeout(destroy, LEAVING_MS)
    window.once('closed', () => clearTimeout(timeout))
    if (isSimple) window.setSimpleFullScreen(false)
    else window.setFullScreen(false)
  } else destroy()
}
