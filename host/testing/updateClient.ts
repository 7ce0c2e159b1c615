// Stands in for the module 'electron-updater' in tests of the host.
import { EventEmitter } from 'node:events'
import { effects } from './electron'

class UpdateClient extends EventEmitter {
  autoDownload = true
  autoInstallOnAppQuit = true
  /** What becomes of an installation. */
  install = (): void => {}
  checkForUpdates = async () => {}
  downloadUpdate = async () => void effects.push('fetch update')
  quitAndInstall(): void {
    effects.push('install update')
    this.install()
  }
}

export const autoUpdater = new UpdateClient()
export default { autoUpdater }
