import type { BrowserWindow } from 'electron'
import { type DownloadStatus, type Events, IpcChannel, type ResultType } from '../../bridge/channels'
import type { EventChannel } from '../../bridge/desktopBridge'
import { sendEvent } from '../messages'

/** Tells the main window's page how its requests ended. */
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
    // Ended by a sign-out: the next user must not read of it.
    if (error instanceof Error && error.name === 'AbortError') return
    console.error(`${operation}:`, error)
    this.sendError(`${operation}: ${error instanceof Error ? error.message : error}`)
  }

  private sendResult(type: ResultType, text: string): void {
    this.sendToRenderer(IpcChannel.RESULT_MESSAGE, type, text)
  }
}
