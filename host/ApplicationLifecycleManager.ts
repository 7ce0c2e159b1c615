import { app, type BrowserWindow, powerMonitor, session, systemPreferences } from 'electron'
import { IpcChannel } from '../bridge/channels'
import { getAppNativeImage } from './appIcon'
import { setApplicationMenu } from './applicationMenu'
import { refuseOtherFiles } from './clientPages'
import { APP_CONFIG, isMacOS } from './config'
import { sendEvent } from './messages'
import { isPermitted } from './permissions'
import type { SystemTrayManager } from './SystemTrayManager'
import type { WindowManager } from './WindowManager'
import type { Launch } from './waitForSingleInstance'

/** The application's identity and permissions, the order of a quit, and what the system tells it. */
export class ApplicationLifecycleManager {
  constructor(
    private readonly windowManager: WindowManager,
    private readonly trayManager: SystemTrayManager,
  ) {}

  initializeApplication(): void {
    app.setAppUserModelId(APP_CONFIG.APP.ID)
    this.applyMacDockIcon()
    setApplicationMenu()
    // For each of them the shell would fetch a dictionary from a foreign server.
    session.defaultSession.setSpellCheckerLanguages([])
    refuseOtherFiles()
    this.setupMediaPermissions()
    this.setupGlobalErrorHandling()
  }

  setupApplicationCleanup(): void {
    app.on('window-all-closed', () => {
      if (!isMacOS) app.quit()
    })
    app.on('before-quit', () => {
      if (this.windowManager.getIsQuitting()) return
      this.windowManager.setQuitting(true)
      const mainWindow = this.windowManager.getMainWindow()
      if (mainWindow && !mainWindow.isDestroyed()) mainWindow.close()
    })
    app.on('will-quit', () => {
      this.windowManager.setQuitting(true)
      this.trayManager.destroy()
    })
  }

  /** Attached once the window is there: until then it shows itself as soon as its page is ready. */
  setupSystemEventListeners(mainWindow: BrowserWindow): void {
    powerMonitor.on('suspend', () => sendEvent(mainWindow, IpcChannel.SUSPEND))
    powerMonitor.on('resume', () => sendEvent(mainWindow, IpcChannel.RESUME))
    app.on('activate', () => this.windowManager.showMainWindow())
    app.on('second-instance', (_event, _arguments, _folder, launch) => {
      if (!(launch as Launch | undefined)?.isWaiting) this.windowManager.showMainWindow()
    })
  }

  setupMediaPermissions(): void {
    if (isMacOS) {
      void systemPreferences.askForMediaAccess('microphone')
      void systemPreferences.askForMediaAccess('camera')
    }
    const { defaultSession } = session
    defaultSession.setPermissionRequestHandler((_page, permission, answer, asker) =>
      answer(isPermitted(permission, asker)),
    )
    defaultSession.setPermissionCheckHandler((_page, permission, _origin, asker) => isPermitted(permission, asker))
  }

  setupGlobalErrorHandling(): void {
    // Once the terminal has gone, each line that is logged would be the next uncaught exception.
    for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
    process.on('uncaughtException', (error) => {
      console.error('未捕获的异常:', error)
      this.showErrorDialog('应用错误', `发生了未预期的错误: ${error.message}`)
    })
    process.on('unhandledRejection', (reason, operation) => console.error('未处理的Promise拒绝:', reason, operation))
  }

  /** Only logged: a dialog would stand in the user's way for something that rarely concerns them. */
  showErrorDialog(title: string, message: string): void {
    console.error(`错误对话框: ${title} - ${message}`)
  }

  applyMacDockIcon(): void {
    if (!isMacOS || !app.dock) return
    const icon = getAppNativeImage()
    if (!icon.isEmpty()) app.dock.setIcon(icon)
  }
}
