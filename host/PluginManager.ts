import type { BrowserWindow } from 'electron'
import * as screenCapture from './capture'

interface DesktopModule {
  register?(mainWindow: BrowserWindow): void
}

/** The host's part of plug-ins, by the name that the log shows. */
const DESKTOP_MODULES: Record<string, DesktopModule> = { 'screen-capture/desktop': screenCapture }

export class PluginManager {
  /** If one module fails, the others are still loaded. */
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
