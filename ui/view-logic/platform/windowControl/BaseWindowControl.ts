import type { DownloadHandler, MessageHandler } from './IWindowControl'

export const LogLevel = { INFO: 'info', WARN: 'warn', ERROR: 'error' } as const
export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel]

export abstract class BaseWindowControl {
  /** A literal, because the build shortens class names. */
  protected abstract readonly className: string
  protected messageHandler: MessageHandler | null = null
  protected downloadHandler: DownloadHandler | null = null

  setMessageHandler(handler: MessageHandler): void {
    this.messageHandler = handler
    this.log(LogLevel.INFO, '消息处理器已设置')
  }

  setDownloadHandler(handler: DownloadHandler): void {
    this.downloadHandler = handler
    this.log(LogLevel.INFO, '下载完成处理器已设置')
  }

  protected log(level: LogLevel, message: string, data: unknown = ''): void {
    console[level](`[${new Date().toISOString()}] [${this.className}] ${message}`, data)
  }

  protected createDownloadLink(fileUrl: string, fileName: string): void {
    try {
      const link = document.createElement('a')
      link.href = fileUrl
      link.download = fileName
      link.hidden = true
      document.body.append(link)
      link.click()
      link.remove()
      this.log(LogLevel.INFO, `文件下载触发成功: ${fileName}`)
    } catch (error) {
      this.log(LogLevel.ERROR, `文件下载失败: ${fileName}`, error)
      throw error
    }
  }

  protected validateUrl(url: string | undefined, operation: string): boolean {
    return this.validate(url, `${operation}: URL不能为空`)
  }

  protected validateFileName(fileName: string | undefined, operation: string): boolean {
    return this.validate(fileName, `${operation}: 文件名不能为空`)
  }

  private validate(text: string | undefined, warning: string): boolean {
    if (text?.trim()) return true
    this.log(LogLevel.WARN, warning)
    return false
  }
}
