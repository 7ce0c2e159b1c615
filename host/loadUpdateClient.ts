import { createRequire } from 'node:module'
import { join } from 'node:path'
import type { AppUpdater } from 'electron-updater'
import { HOST_FOLDER } from './config'

/** Uses `require`, as `import()` fails inside the packaged archive on older versions of Electron. */
export function loadUpdateClient(): AppUpdater {
  const { autoUpdater } = createRequire(join(HOST_FOLDER, 'main.js'))('electron-updater')
  return autoUpdater
}
