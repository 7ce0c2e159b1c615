import { setTimeout } from 'node:timers/promises'
import { app } from 'electron'

const PATIENCE_MS = 60_000
const PAUSE_MS = 250

/** What a launch tells the client that runs already. */
export interface Launch {
  isWaiting: boolean
}

/**
 * Whether this host may have the data folder, which two at once would spoil. A new version is started before the old
 * one has quit: it waits for its turn, and doesn't bring the old one's window back.
 */
export async function waitForSingleInstance(): Promise<boolean> {
  const isWaiting = Boolean(process.env.APPIMAGE_SILENT_INSTALL)
  delete process.env.APPIMAGE_SILENT_INSTALL // or all that the client opens inherits it
  const end = Date.now() + (isWaiting ? PATIENCE_MS : 0)
  while (!app.requestSingleInstanceLock({ isWaiting } satisfies Launch)) {
    if (Date.now() >= end) return false
    await setTimeout(PAUSE_MS)
  }
  return true
}
