import type { BrowserWindow } from 'electron'
import { type DownloadStatus, type Events, IpcChannel, type ResultType } from '../../bridge/channels'
import type { EventChannel } from '../../bridge/desktopBridge'
import { sendEvent } from '../messages'

/** Reports the progress and results of file operations to the main window's page. */
export class IpcMessageService {
  constructor(private readonly mainWindow: BrowserWindow) {}

  sendToRenderer<Channel extends EventChannel>(channel: Channel, ...values: Events[Channel]): void {
    sendEvent(this.mainWindow, channel, ...values)
  }

  sendSuccess = (text: string): void => this.sendResult('success', text)
  sendError = (text: string): void => this.sendResult('error', text)
  sendWarning = (text: string): void => this.sendResult('warning', text)
  sendInfo = (text: string): void => this.sendResult('info', text)

  sendDownloadComplete(fileUrl: string, fileName: string): void {
    this.sendToRenderer(IpcChannel.DOWNLOAD_COMPLETE, fileUrl, fileName)
  }

  sendDownloadProgress(
    fileUrl: string,
    fileName: string,
    received: number,
    total: number,
    status: DownloadStatus,
  ): void {
    this.sendToRenderer(IpcChannel.DOWNLOAD_PROGRESS, fileUrl, fileName, received, total, status)
  }

  handleError(operation: string, error: unknown): void {
    // Aborted by the sign-out: don't show it to the next user.
    if (error instanceof Error && error.name === 'AbortError') return
    console.error(`${operation}:`, error)
    this.sendError(`${operation}: ${error instanceof Error ? error.message : error}`)
  }

  private sendResult(type: ResultType, text: string): void {
    this.sendToRenderer(IpcChannel.RESULT_MESSAGE, type, text)
  }
}
