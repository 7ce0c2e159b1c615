import type { BrowserWindow } from 'electron'
import * as screenCapture from './capture'

interface DesktopModule {
  register?(mainWindow: BrowserWindow): void
}

/** What plug-ins of the pages need of the desktop, by the name under which the log knows it. */
const DESKTOP_MODULES: Record<string, DesktopModule> = { 'screen-capture/desktop': screenCapture }

export class PluginManager {
  /** A module that fails costs only its own plug-in. */
  loadPluginDesktopModules(mainWindow: BrowserWindow): void {
    for (const [path, module] of Object.entries(DESKTOP_MODULES)) {
      if (!module.register) continue
      try {
        module.register(mainWindow)
        console.info('插件模块加载成功: ', path)
      } catch (error) {
        console.error(`插件初始化失败 ${path}:`, error)
      }
    }
  }
}
