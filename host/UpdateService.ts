import { app, dialog } from 'electron'
import type { AppUpdater } from 'electron-updater'
import { APP_CONFIG } from './config'
import { killZygotes } from './killZygotes'
import { notify } from './notify'
import { replaceAppImage } from './replaceAppImage'
import type { WindowManager } from './WindowManager'

type UpdateEvent = 'error' | 'update-available' | 'update-downloaded'

/** Offers a newer version once a start, and changes to it as soon as it is there. */
export class UpdateService {
  private readonly handlers = new Map<UpdateEvent, (error: Error) => void>()
  private installation?: NodeJS.Timeout

  constructor(
    private readonly windowManager: WindowManager | undefined,
    private readonly updateClient: AppUpdater,
  ) {
    updateClient.autoDownload = false
    // By itself it also installs at quit, and an AppImage's quit then never ends.
    updateClient.autoInstallOnAppQuit = false
    updateClient.logger = null // it would tell every failure a second time
    // What it finds is installed: nobody on the way may replace it, not even after a redirect.
    updateClient.netSession.webRequest.onBeforeRequest({ urls: ['http://*/*'] }, (_request, decide) =>
      decide({ cancel: true }),
    )
    if (process.platform === 'linux') Object.assign(updateClient, { doInstall: replaceAppImage })
    this.setupHandlers()
  }

  setupHandlers(): void {
    this.handlers.set('error', (error) => this.fail(error))
    this.handlers.set('update-available', () => void this.offer())
    this.handlers.set('update-downloaded', () => this.install())
    for (const [event, handler] of this.handlers) this.updateClient.on(event, handler)
  }

  checkForUpdates(): void {
    this.updateClient.checkForUpdates().catch(() => {}) // the event "error" tells it
  }

  cleanup(): void {
    clearTimeout(this.installation)
    for (const [event, handler] of this.handlers) this.updateClient.off(event, handler)
    this.handlers.clear()
  }

  private async offer(): Promise<void> {
    await dialog.showMessageBox({
      type: 'info',
      title: '更新提醒',
      message: '发现新版本，下载完成后将自动安装更新',
      buttons: ['确定'],
    })
    if (!this.handlers.size) return // a quit closes the box, too
    notify({ body: '正在更新中，请稍后...' })
    this.updateClient.downloadUpdate().catch(() => {}) // the event "error" tells it
  }

  private install(): void {
    this.windowManager?.setQuitting(true)
    app.once('quit', killZygotes)
    this.installation = setTimeout(() => this.updateClient.quitAndInstall(), APP_CONFIG.UPDATE.INSTALL_DELAY_MS)
  }

  private fail(error: Error): void {
    console.error('更新检查出错:', error)
    // What can't be installed ends no client: closing its window hides it again.
    if (this.installation) this.windowManager?.setQuitting(false)
  }
}
