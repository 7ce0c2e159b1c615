import { ApplicationLifecycleManager } from './ApplicationLifecycleManager'
import { IpcHandlerService } from './IpcHandlerService'
import { SystemTrayManager } from './SystemTrayManager'
import { WindowManager } from './WindowManager'

/** Makes the host's services in their order and holds them until the quit. */
export class ServiceContainer {
  private windowManager?: WindowManager
  private trayManager?: SystemTrayManager
  private ipcHandlerService?: IpcHandlerService
  private lifecycleManager?: ApplicationLifecycleManager

  initializeCoreServices(): void {
    this.windowManager = new WindowManager()
    this.trayManager = new SystemTrayManager()
    this.ipcHandlerService = new IpcHandlerService(this.windowManager, this.trayManager)
    this.lifecycleManager = new ApplicationLifecycleManager(this.windowManager, this.trayManager)
  }

  getWindowManager = (): WindowManager => core('WindowManager', this.windowManager)
  getSystemTrayManager = (): SystemTrayManager => core('SystemTrayManager', this.trayManager)
  getIpcHandlerService = (): IpcHandlerService => core('IpcHandlerService', this.ipcHandlerService)
  getLifecycleManager = (): ApplicationLifecycleManager => core('ApplicationLifecycleManager', this.lifecycleManager)

  cleanup(): void {
    this.ipcHandlerService = undefined
    this.lifecycleManager = undefined
  }
}

function core<Service>(name: string, service: Service | undefined): Service {
  if (!service) throw new Error(`${name} 未初始化，请先调用 initializeCoreServices`)
  return service
}
