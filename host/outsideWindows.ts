import type { BrowserWindow, WebContents } from 'electron'
import { isClientPage, openOutside } from './clientPages'

/** The load was replaced by another one, for example by a redirect. */
const ABORTED = -3

/** Browsers show an error page; Electron shows an empty one. */
const showFailure = (page: WebContents, text: string): Promise<unknown> =>
  page.executeJavaScript(`document.body.textContent = ${JSON.stringify(text)}`).catch(console.error)

/**
 * Lets external web applications in this window open further windows, for example to sign in or to show a document.
 * Those have no preload script.
 */
export function allowOutsideWindows({ webContents }: BrowserWindow): void {
  webContents.setWindowOpenHandler((details) => {
    const isForWeb = ['http:', 'https:'].includes(new URL(details.url).protocol)
    return isForWeb && !isClientPage(webContents.getURL()) ? { action: 'allow' } : openOutside(details)
  })
  webContents.on('did-create-window', allowOutsideWindows)
  // Otherwise a page with unsaved changes would silently keep its window open, and the client from quitting.
  webContents.on('will-prevent-unload', (event) => event.preventDefault())
  webContents.on('did-fail-load', (_event, code, reason, address, isMainFrame) => {
    if (isMainFrame && code !== ABORTED) void showFailure(webContents, `${reason}: ${new URL(address).host}`)
  })
}
