import { createRequire } from 'node:module'
import { join } from 'node:path'
import type { AppUpdater } from 'electron-updater'
import { HOST_FOLDER } from './config'

/** Not by `import()`, which older versions of Electron can't do inside a packaged archive. */
export function loadUpdateClient(): AppUpdater {
  const { autoUpdater } = createRequire(join(HOST_FOLDER, 'main.js'))('electron-updater')
  return autoUpdater
}
