import { join } from 'node:path'
import type { WebPreferences } from 'electron'

export const isMacOS = process.platform === 'darwin'

/** The folder of the built host. The pages and the preload script are built into folders beside it. */
export const HOST_FOLDER = import.meta.dirname
export const PROJECT_ROOT = join(HOST_FOLDER, '../../..')
const resource = (file: string): string => join(PROJECT_ROOT, 'resources', file)

export const APP_CONFIG = {
  PATHS: {
    EMPTY_ICON: resource('tray-empty.png'),
    BRIDGE_SCRIPT: join(HOST_FOLDER, '../bridge/index.cjs'),
    TRAY_ICON: resource('tray-icon.png'),
    TRAY_ICON_MACOS: resource('tray-icon-macos.png'),
    TRAY_ICON_WIN: resource('tray-icon.ico'),
  },
  APP: { ID: 'pro.t-iq.client', NAME: 'T-IQ PRO' },
  WINDOW: { MAIN: { WIDTH: 1200, HEIGHT: 800, LEAST_WIDTH: 480 } },
  DOWNLOAD: { TIMEOUT_MS: 30_000, PROGRESS_INTERVAL_BYTES: 1_048_576, FILE_WRITE_DELAY_MS: 100 },
  UPDATE: { INSTALL_DELAY_MS: 100 },
  FLASH_INTERVAL: 500,
  MAC_TRAY_ICON_SIZE: 22,
} as const

/** Settings for the pages of all windows. */
export const WINDOW_DEFAULTS: WebPreferences = {
  webSecurity: true,
  contextIsolation: true,
  nodeIntegration: false,
  webviewTag: false,
  preload: APP_CONFIG.PATHS.BRIDGE_SCRIPT,
  sandbox: true,
}
