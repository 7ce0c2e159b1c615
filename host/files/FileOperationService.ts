import { basename } from 'node:path'
import { shell } from 'electron'
import type { FileDownloadService } from './FileDownloadService'
import { type FileIndexService, fileIdOf, isFolderUrl } from './FileIndexService'
import type { FileSystemService } from './FileSystemService'
import { freePath, isFormOf, resolveDownloadFileName, sanitizeFileName, timedPath } from './fileNames'
import type { IpcMessageService } from './IpcMessageService'
import { isProgram } from './isProgram'

/** An argument that pages may leave out. */
type Optional = string | undefined

/** Saves, opens and reveals files, and reports the result to the page. */
export class FileOperationService {
  constructor(
    private readonly messageService: IpcMessageService,
    private readonly downloadService: FileDownloadService,
    private readonly fileSystemService: FileSystemService,
    private readonly indexService: FileIndexService,
  ) {}

  downloadFileToLocal(
    fileUrl: string,
    fileName: string,
    userId: Optional,
    options: { isPartOfFolder: boolean },
  ): Promise<void> {
    return this.reported('下载文件失败', async () => {
      const storedName = resolveDownloadFileName(fileUrl, fileName)
      if (this.isInProgress(fileUrl, storedName)) return
      const { userFolder, path, saved } = this.prepareSaving(fileUrl, storedName, userId)
      if (saved) {
        void this.indexService.updateFileIndex(userFolder, fileIdOf(fileUrl), saved)
        return this.emitInstantCompletion(fileUrl, storedName)
      }
      await this.download(userFolder, fileUrl, path, storedName, options)
      this.messageService.sendDownloadComplete(fileUrl, storedName)
    })
  }

  openFile(fileUrl: string, fileName: Optional, userId: Optional): Promise<void> {
    return this.reported('打开文件失败', async () => {
      const userFolder = this.openUserFolder(userId)
      const path = this.findStored(userFolder, fileUrl)
      if (path) await this.open(path)
      else await this.autoDownloadAndOpenFile(fileUrl, fileName, userFolder)
    })
  }

  openFileDirectory(fileUrl: string, fileName: Optional, userId: Optional): Promise<void> {
    return this.reported('打开文件目录失败', async () => {
      const userFolder = this.openUserFolder(userId)
      const path = this.findStored(userFolder, fileUrl)
      if (path) shell.showItemInFolder(path)
      else await this.autoDownloadAndOpenDirectory(fileUrl, fileName, userFolder)
    })
  }

  updateFolderIndex(folderId: string, folderPath: string, userId: Optional): Promise<void> {
    return this.reported('更新文件夹索引失败', async () => {
      const userFolder = this.openUserFolder(userId)
      const path = this.fileSystemService.createFolderPath(userFolder, sanitizeFileName(folderPath))
      void this.indexService.updateFolderIndex(userFolder, folderId, path)
    })
  }

  endSession = (): void => this.downloadService.endSession()

  private async autoDownloadAndOpenFile(fileUrl: string, fileName: Optional, userFolder: string): Promise<void> {
    if (isFolderUrl(fileUrl)) return this.messageService.sendWarning('文件夹未下载，请先下载文件夹！')
    const path = await this.downloadToShow(fileUrl, fileName, userFolder)
    if (path && isProgram(path)) this.revealNew(path)
    else if (path) await this.open(path)
  }

  private async autoDownloadAndOpenDirectory(fileUrl: string, fileName: Optional, userFolder: string): Promise<void> {
    if (isFolderUrl(fileUrl)) {
      const path = this.fileSystemService.createFolderPath(userFolder, sanitizeFileName(fileName))
      void this.indexService.updateFolderIndex(userFolder, fileIdOf(fileUrl), path)
      shell.showItemInFolder(path)
      return this.messageService.sendSuccess('文件夹目录已创建并打开！')
    }
    const path = await this.downloadToShow(fileUrl, fileName, userFolder)
    if (path) this.revealNew(path)
  }

  /** Downloads a file that will be opened or revealed. Returns undefined if that fails or is already in progress. */
  private async downloadToShow(fileUrl: string, fileName: Optional, userFolder: string): Promise<string | undefined> {
    if (!isWebAddress(fileUrl)) return void this.messageService.sendError(unsupported(fileUrl))
    if (this.isInProgress(fileUrl, fileName)) return
    try {
      const name = fileName?.trim() ? fileName : resolveDownloadFileName(fileUrl, undefined)
      const path = this.fileSystemService.createFilePath(userFolder, name)
      return await this.download(userFolder, fileUrl, path, fileName)
    } catch (error) {
      this.messageService.handleError('自动下载文件失败', error)
    }
  }

  /** Downloads a file and adds it to the index. If its path is taken, a time is added to its name. */
  private async download(
    userFolder: string,
    fileUrl: string,
    path: string,
    fileName: Optional,
    options?: { isPartOfFolder: boolean },
  ): Promise<string> {
    const fileId = fileIdOf(fileUrl)
    const index = this.indexService.indexOf(userFolder)
    const isTaken = (other: string) => this.fileSystemService.fileExists(other) || index.isTaken(other, fileId)
    // While the index can't be read, the path might belong to another file: add the time to the name.
    const free = freePath(index.readIndexFile() ? path : timedPath(path), isTaken)
    index.reserve({ id: fileId, path: free })
    this.downloadService.startDownload(fileId)
    try {
      const written = await this.downloadService.downloadFile(fileUrl, free, fileName, options)
      void this.indexService.updateFileIndex(userFolder, fileId, written)
      return written
    } finally {
      index.release(free)
      this.downloadService.finishDownload(fileId)
    }
  }

  /** Shows the user why an operation has failed. */
  private async reported(failure: string, operation: () => Promise<void>): Promise<void> {
    await operation().catch((error: unknown) => this.messageService.handleError(failure, error))
  }

  private isInProgress(fileUrl: string, fileName: Optional): boolean {
    const isDownloading = this.downloadService.isDownloading(fileIdOf(fileUrl))
    if (isDownloading) console.info(`文件 ${fileName} 正在下载中，跳过重复请求`)
    return isDownloading
  }

  private openUserFolder(userId: Optional): string {
    const userFolder = this.fileSystemService.getUserFilesDir(userId)
    this.fileSystemService.ensureDirectoryExists(userFolder)
    return userFolder
  }

  private prepareSaving(fileUrl: string, storedName: string, userId: Optional) {
    try {
      if (!isWebAddress(fileUrl)) throw new Error(unsupported(fileUrl))
      const userFolder = this.openUserFolder(userId)
      const path = this.fileSystemService.createFilePath(userFolder, storedName)
      return { userFolder, path, saved: this.findSaved(userFolder, fileUrl, path) }
    } catch (error) {
      // The page shows the download as running until it gets a final status.
      this.messageService.sendDownloadProgress(fileUrl, storedName, 0, 0, 'error')
      throw error
    }
  }

  private findStored(userFolder: string, fileUrl: string): string | undefined {
    const path = this.indexService.getFilePath(userFolder, fileUrl)
    return path && this.fileSystemService.isStored(userFolder, path) ? path : undefined
  }

  /** Returns the file if it is already in this month's folder, even without an entry: the index may have been lost. */
  private findSaved(userFolder: string, fileUrl: string, path: string): string | undefined {
    const own = this.findStored(userFolder, fileUrl)
    if (own && isFormOf(own, path)) return own
    const index = this.indexService.indexOf(userFolder)
    const isOurs = index.readIndexFile() && !index.isTaken(path, fileIdOf(fileUrl))
    const isThere = this.downloadService.checkExistingFile(path) && this.fileSystemService.isStored(userFolder, path)
    return isOurs && isThere ? path : undefined
  }

  private emitInstantCompletion(fileUrl: string, fileName: string): void {
    this.messageService.sendDownloadProgress(fileUrl, fileName, 1, 1, 'complete')
    this.messageService.sendDownloadComplete(fileUrl, fileName)
  }

  private async open(path: string): Promise<void> {
    if (isProgram(path)) return shell.showItemInFolder(path)
    const failure = await shell.openPath(path)
    if (!failure) return
    console.error('打开文件失败:', path, failure)
    throw new Error(`系统中没有能打开它的程序（${basename(path)}）`)
  }

  private revealNew(path: string): void {
    shell.showItemInFolder(path)
    this.messageService.sendSuccess('文件下载成功并已打开目录！')
  }
}

const isWebAddress = (address: string): boolean => /^https?:\/\//i.test(address)
const unsupported = (address: string): string => `不支持的协议: ${address}`
