import { existsSync, renameSync, statSync } from 'node:fs'
import { open, rm } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'
import pLimit from 'p-limit'
import type { DownloadStatus } from '../../bridge/channels'
import { APP_CONFIG } from '../config'
import { FilePermissionService } from './FilePermissionService'
import { unfinishedPath } from './FileSystemService'
import { freePath } from './fileNames'
import type { IpcMessageService } from './IpcMessageService'
import { persist } from './persist'
import { type RequestOptions, requestFile } from './requestFile'

const { PROGRESS_INTERVAL_BYTES, FILE_WRITE_DELAY_MS } = APP_CONFIG.DOWNLOAD

type Report = (received: number, total: number, status: DownloadStatus) => void

/** Downloads files from the server. */
export class FileDownloadService {
  /** Ids of the files that are being downloaded. */
  private readonly downloadingFiles = new Set<string>()
  private readonly permissionService = new FilePermissionService()
  // At most the six connections of a partition: a request that waits for a connection would time out.
  private readonly limits = { downloads: pLimit(4), folders: pLimit(6) }
  private session = new AbortController()

  constructor(private readonly messageService: IpcMessageService) {}

  isDownloading(fileId: string): boolean {
    return this.downloadingFiles.has(fileId)
  }

  startDownload(fileId: string): void {
    this.downloadingFiles.add(fileId)
  }

  finishDownload(fileId: string): void {
    this.downloadingFiles.delete(fileId)
  }

  /** Aborts all downloads at sign-out, so that none opens a file or shows its progress to the next user. */
  endSession(): void {
    this.session.abort()
    this.session = new AbortController()
  }

  checkExistingFile(path: string): boolean {
    return statSync(path, { throwIfNoEntry: false })?.isFile() ?? false
  }

  /**
   * Returns the path of the downloaded file. It differs from `path` if that name was taken during the download.
   * Files of a folder have their own queue and connections, so that single files don't wait for thousands of others.
   */
  async downloadFile(
    fileUrl: string,
    path: string,
    fileName?: string,
    { isPartOfFolder = false } = {},
  ): Promise<string> {
    const { signal } = this.session
    const report: Report = (...state) => {
      if (fileName && !signal.aborted) this.messageService.sendDownloadProgress(fileUrl, fileName, ...state)
    }
    const unfinished = unfinishedPath(path)
    try {
      const partition = isPartOfFolder ? 'folders' : 'downloads'
      const options: RequestOptions = { partition, signal, fileName: path }
      const total = await this.limits[partition](() => receiveFile(fileUrl, unfinished, report, options))
      await this.permissionService.markAsDownloaded(unfinished)
      const written = await persist(() => {
        const free = freePath(path, existsSync)
        renameSync(unfinished, free)
        return free
      })
      await pause(FILE_WRITE_DELAY_MS)
      await this.permissionService.setFileReadOnly(written)
      signal.throwIfAborted()
      report(total, total, 'complete')
      return written
    } catch (error) {
      console.error('文件下载失败:', error)
      report(0, 0, 'error')
      await rm(unfinished, { force: true }).catch((reason) => console.error('删除不完整文件失败:', reason))
      throw error
    }
  }
}

/** Writes the response to a new file. Returns its length as given by the server, or 0. */
async function receiveFile(fileUrl: string, path: string, report: Report, options: RequestOptions): Promise<number> {
  options.signal.throwIfAborted()
  const file = await open(path, 'wx')
  try {
    const { total, body } = await requestFile(fileUrl, options)
    report(0, total, 'start')
    let received = 0
    for await (const piece of body) {
      received += piece.length
      await file.appendFile(piece).catch((error: unknown) => {
        report(0, total, 'error')
        throw error
      })
      const reachesStep = received % PROGRESS_INTERVAL_BYTES < piece.length
      if (total > 0 && (reachesStep || Math.round((received / total) * 100) % 5 === 0)) {
        report(received, total, 'progress')
      }
    }
    // Before the file gets its final name: after a power cut that name must not belong to an incomplete file.
    await file.sync()
    return total
  } finally {
    await file.close()
  }
}
