import type { BrowserWindow, WebContents } from 'electron'
import { isClientPage, openOutside } from './clientPages'

/** A load that gave way to another one. */
const ABORTED = -3

/** Where a browser would explain itself, the shell shows an empty page. */
const showFailure = (page: WebContents, text: string): Promise<unknown> =>
  page.executeJavaScript(`document.body.textContent = ${JSON.stringify(text)}`).catch(console.error)

/**
 * For a window that goes on to an outside web application, which may need others: to sign in elsewhere, to show a
 * document. They are plain browser windows without the host's script.
 */
export function allowOutsideWindows({ webContents }: BrowserWindow): void {
  webContents.setWindowOpenHandler((details) => {
    const isForWeb = ['http:', 'https:'].includes(new URL(details.url).protocol)
    return isForWeb && !isClientPage(webContents.getURL()) ? { action: 'allow' } : openOutside(details)
  })
  webContents.on('did-create-window', allowOutsideWindows)
  // Electron lets a page with unsaved work keep its window open, and the whole client with it, and tells nobody.
  webContents.on('will-prevent-unload', (event) => event.preventDefault())
  webContents.on('did-fail-load', (_event, code, reason, address, isMainFrame) => {
    if (isMainFrame && code !== ABORTED) void showFailure(webContents, `${reason}: ${new URL(address).host}`)
  })
}
