import { setTimeout } from 'node:timers/promises'
import { app } from 'electron'

const TIMEOUT_MS = 60_000
const RETRY_MS = 250

/** Passed from a second launch to the running client. */
export interface Launch {
  isWaiting: boolean
}

/**
 * Returns true if no other client uses the data folder. A new version is started before the old one has quit: it waits
 * for that, without bringing the old one's window to the front.
 */
export async function waitForSingleInstance(): Promise<boolean> {
  const isWaiting = Boolean(process.env.APPIMAGE_SILENT_INSTALL)
  delete process.env.APPIMAGE_SILENT_INSTALL // or programs that the client starts would inherit it
  const end = Date.now() + (isWaiting ? TIMEOUT_MS : 0)
  while (!app.requestSingleInstanceLock({ isWaiting } satisfies Launch)) {
    if (Date.now() >= end) return false
    await setTimeout(RETRY_MS)
  }
  return true
}
