// Mock of the update client for tests of the host.
import { EventEmitter } from 'node:events'
import { effects } from './electron'

class UpdateClient extends EventEmitter {
  autoDownload = true
  autoInstallOnAppQuit = true
  /** Called when the host installs the new version. */
  install = (): void => {}
  /** The host replaces it on Linux. */
  doInstall = (): boolean => true
  /** URL patterns that the host blocks. */
  refused: string[] = []
  netSession = {
    webRequest: {
      onBeforeRequest: ({ urls }: { urls: string[] }, listener: (request: object, decide: object) => void) =>
        listener({}, ({ cancel }: { cancel: boolean }) => cancel && this.refused.push(...urls)),
    },
  }
  checkForUpdates = async () => {}
  downloadUpdate = async () => void effects.push('fetch update')
  quitAndInstall(): void {
    effects.push('install update')
    this.install()
  }
}

export const autoUpdater = new UpdateClient()
export const loadUpdateClient = () => autoUpdater
