import { basename } from 'node:path'
import { app, type BrowserWindow, Menu, type NativeImage, nativeImage, Tray } from 'electron'
import { APP_CONFIG, isMacOS } from './config'
import { bringToFront, type WindowManager } from './WindowManager'

const { PATHS, APP, FLASH_INTERVAL, MAC_TRAY_ICON_SIZE } = APP_CONFIG

/** The tray icon. It flashes while there are unread messages. */
export class SystemTrayManager {
  private tray: Tray | null = null
  private flashTimer: NodeJS.Timeout | null = null
  private windowManager: WindowManager | null = null

  setWindowManager(windowManager: WindowManager): void {
    this.windowManager = windowManager
  }

  createSystemTray(mainWindow: BrowserWindow): void {
    try {
      const icon = this.loadTrayIcon(this.getTrayIconPath())
      if (icon.isEmpty()) console.warn('[tray] tray icon failed to load:', this.getTrayIconPath())
      const show = (): void => this.showMainWindow(mainWindow)
      const quit = (): void => {
        this.windowManager?.setQuitting(true)
        app.quit()
      }
      this.tray = new Tray(icon)
      this.tray.setToolTip(APP.NAME)
      this.tray.setContextMenu(
        Menu.buildFromTemplate([
          { label: '显示', click: show },
          { label: '退出', click: quit },
        ]),
      )
      this.tray.on('click', show)
    } catch (error) {
      console.error('创建系统托盘失败:', error)
    }
  }

  showMainWindow(mainWindow: BrowserWindow): void {
    bringToFront(mainWindow)
    this.stopTrayIconFlashing()
  }

  startTrayIconFlashing(): void {
    if (!this.tray || this.flashTimer) return
    // Loaded here, or every tick would read a file.
    const [normal, empty] = [this.loadTrayIcon(this.getTrayIconPath()), this.loadTrayIcon(PATHS.EMPTY_ICON)]
    let isNormal = true
    this.flashTimer = setInterval(() => {
      try {
        this.setIcon(isNormal ? empty : normal)
        isNormal = !isNormal
      } catch (error) {
        console.error('托盘图标闪烁时发生错误:', error)
        this.stopTrayIconFlashing()
      }
    }, FLASH_INTERVAL)
  }

  stopTrayIconFlashing(): void {
    if (!this.flashTimer) return
    clearInterval(this.flashTimer)
    this.flashTimer = null
    try {
      this.setIcon(this.loadTrayIcon(this.getTrayIconPath()))
    } catch (error) {
      console.error('恢复托盘图标时发生错误:', error)
    }
  }

  destroy(): void {
    this.stopTrayIconFlashing()
    if (!this.tray?.isDestroyed()) this.tray?.destroy()
    this.tray = null
  }

  getTray(): Tray | null {
    return this.tray
  }

  getTrayIconPath(): string {
    if (process.platform === 'win32') return PATHS.TRAY_ICON_WIN
    return isMacOS ? PATHS.TRAY_ICON_MACOS : PATHS.TRAY_ICON
  }

  /** macOS draws template images in the colours of its menu bar. */
  isMacTrayTemplateIcon(fileName: string): boolean {
    return [PATHS.TRAY_ICON_MACOS, PATHS.EMPTY_ICON].some((path) => basename(path) === fileName)
  }

  loadTrayIcon(filePath: string): NativeImage {
    const image = nativeImage.createFromPath(filePath)
    if (image.isEmpty() || !isMacOS || !this.isMacTrayTemplateIcon(basename(filePath))) return image
    const { width, height } = image.getSize()
    const isMenuBarSize = width === MAC_TRAY_ICON_SIZE && height === MAC_TRAY_ICON_SIZE
    const icon =
      filePath === PATHS.EMPTY_ICON || isMenuBarSize
        ? image
        : image.resize({ width: MAC_TRAY_ICON_SIZE, height: MAC_TRAY_ICON_SIZE, quality: 'best' })
    icon.setTemplateImage(true)
    return icon
  }

  private setIcon(icon: NativeImage): void {
    if (this.tray && !this.tray.isDestroyed()) this.tray.setImage(icon)
  }
}
