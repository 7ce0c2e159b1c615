import type { BrowserWindow } from 'electron'
import { ApplicationLifecycleManager } from './ApplicationLifecycleManager'
import { FileDownloadService } from './files/FileDownloadService'
import { FileIndexService } from './files/FileIndexService'
import { FileOperationService } from './files/FileOperationService'
import { FileSystemService } from './files/FileSystemService'
import { IpcMessageService } from './files/IpcMessageService'
import { IpcHandlerService } from './IpcHandlerService'
import { PluginManager } from './PluginManager'
import { SystemTrayManager } from './SystemTrayManager'
import { WindowManager } from './WindowManager'

/** Creates the host's services in the order of their dependencies and releases them at quit. */
export class ServiceContainer {
  private windowManager?: WindowManager
  private trayManager?: SystemTrayManager
  private pluginManager?: PluginManager
  private ipcHandlerService?: IpcHandlerService
  private lifecycleManager?: ApplicationLifecycleManager
  private ipcMessageService?: IpcMessageService
  private fileDownloadService?: FileDownloadService
  private fileSystemService?: FileSystemService
  private fileIndexService?: FileIndexService
  private fileOperationService?: FileOperationService

  initializeCoreServices(): void {
    this.windowManager = new WindowManager()
    this.trayManager = new SystemTrayManager()
    this.pluginManager = new PluginManager()
    this.ipcHandlerService = new IpcHandlerService(this.windowManager, this.trayManager)
    this.lifecycleManager = new ApplicationLifecycleManager(this.windowManager, this.trayManager)
  }

  initializeWindowServices(mainWindow: BrowserWindow): void {
    this.ipcMessageService = new IpcMessageService(mainWindow)
    this.fileDownloadService = new FileDownloadService(this.ipcMessageService)
    this.fileSystemService = new FileSystemService()
    this.fileIndexService = new FileIndexService(this.ipcMessageService)
    this.fileOperationService = new FileOperationService(
      this.ipcMessageService,
      this.fileDownloadService,
      this.fileSystemService,
      this.fileIndexService,
    )
  }

  getWindowManager = (): WindowManager => core('WindowManager', this.windowManager)
  getSystemTrayManager = (): SystemTrayManager => core('SystemTrayManager', this.trayManager)
  getPluginManager = (): PluginManager => core('PluginManager', this.pluginManager)
  getIpcHandlerService = (): IpcHandlerService => core('IpcHandlerService', this.ipcHandlerService)
  getLifecycleManager = (): ApplicationLifecycleManager => core('ApplicationLifecycleManager', this.lifecycleManager)
  getIpcMessageService = (): IpcMessageService => ofWindow('IpcMessageService', this.ipcMessageService)
  getFileDownloadService = (): FileDownloadService => ofWindow('FileDownloadService', this.fileDownloadService)
  getFileSystemService = (): FileSystemService => ofWindow('FileSystemService', this.fileSystemService)
  getFileIndexService = (): FileIndexService => ofWindow('FileIndexService', this.fileIndexService)
  getFileOperationService = (): FileOperationService => ofWindow('FileOperationService', this.fileOperationService)

  cleanup(): void {
    this.fileIndexService?.saveNow()
    this.ipcHandlerService = undefined
    this.lifecycleManager = undefined
    this.ipcMessageService = undefined
    this.fileDownloadService = undefined
    this.fileSystemService = undefined
    this.fileIndexService = undefined
    this.fileOperationService = undefined
  }
}

const core = <Service>(name: string, service: Service | undefined): Service =>
  made(name, service, 'initializeCoreServices')
const ofWindow = <Service>(name: string, service: Service | undefined): Service =>
  made(name, service, 'initializeWindowServices')

function made<Service>(name: string, service: Service | undefined, phase: string): Service {
  if (!service) throw new Error(`${name} 未初始化，请先调用 ${phase}`)
  return service
}
