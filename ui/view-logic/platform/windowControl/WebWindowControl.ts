import { promiseTimeout } from '@vueuse/core'
import pLimit from 'p-limit'
import { hookTranslate } from '@/locales'
import { createSerialQueue } from '@/utils/async'
import { getFileExtension } from '@/utils/fileTypes'
import { BaseWindowControl, LogLevel } from './BaseWindowControl'
import type { IWindowControl } from './IWindowControl'

/** Opened in a tab instead of saved. Not HTML and SVG: their scripts could act as the user. */
const SHOWN = ['pdf', 'txt', 'png', 'jpg', 'jpeg', 'gif', 'bmp', 'webp', 'mp4', 'webm', 'mp3', 'wav', 'ogg']

/** Browsers open about six connections per server: leave some to the other requests. */
const MAX_PARALLEL_DOWNLOADS = 3
/** Browsers silently drop files beyond ten per second. */
const BETWEEN_FILES_MS = 125
const PREPARING_NOTICE_MS = 1000
/** By then the browser has started to save a file, and its object URL can be revoked. */
const REVOKE_DELAY_MS = 60_000

const nothing = (): void => {}

/** A file dropped outside a drop area would replace the client in some browsers. Rich-text editors handle their own. */
function refuseFiles(event: DragEvent): void {
  const { dataTransfer, target, defaultPrevented } = event
  const isTaken = defaultPrevented || (target instanceof HTMLElement && target.isContentEditable)
  if (isTaken || !dataTransfer?.types.includes('Files')) return
  event.preventDefault()
  dataTransfer.dropEffect = 'none'
}

/** The client in a browser: opens tabs instead of windows and leaves downloads to the browser. */
export class WebWindowControl extends BaseWindowControl implements IWindowControl {
  readonly isWeb = true
  protected readonly className = 'WebWindowControl'
  private readonly limitDownloads = pLimit(MAX_PARALLEL_DOWNLOADS)
  private readonly saveInOrder = createSerialQueue()
  private listening = new AbortController()

  notification = nothing
  closeNotification = nothing
  min = nothing
  max = nothing
  close = nothing
  quitApp = nothing
  flashFrame = nothing
  flashIcon = nothing
  clearFlashIcon = nothing
  createFolderIndexes = nothing
  updateFolderIndex = nothing
  openDirectory = nothing

  init(): void {
    const { signal } = this.listening
    for (const event of ['dragover', 'drop'] as const) window.addEventListener(event, refuseFiles, { signal })
  }

  openURL(url: string): void {
    if (this.isOutside(url, 'openURL', ['http:', 'https:', 'mailto:'])) open(url, '_blank', 'noopener')
  }

  openOfficeWindow(url: string): void {
    if (this.isOutside(url, 'openOfficeWindow')) open(url, '_blank', 'noopener')
  }

  openWindow(routerUrl: string): void {
    if (this.validateUrl(routerUrl, 'openWindow')) this.openPage(routerUrl)
  }

  openAppWindow(appUrl: string): void {
    if (this.validateUrl(appUrl, 'openAppWindow')) this.openPage(appUrl)
  }

  closeRouterWindow = (): void => window.close()

  openFile(fileUrl: string, fileName: string): void {
    if (!this.isOutside(fileUrl, 'openFile') || !this.validateFileName(fileName, 'openFile')) return
    // The server derives the content type from the URL, not from the sender's file name.
    const isShown = [fileName, new URL(fileUrl).pathname].every((name) => SHOWN.includes(getFileExtension(name)))
    if (isShown) open(fileUrl, '_blank', 'noopener')
    else void this.limitDownloads(() => this.download(fileUrl, fileName))
  }

  saveFileToLocal(fileUrl: string, fileName: string): void {
    if (!this.isOutside(fileUrl, 'saveFileToLocal') || !this.validateFileName(fileName, 'saveFileToLocal')) return
    void this.limitDownloads(() => this.download(fileUrl, fileName))
  }

  onSleep = (callback: () => void): void => this.listen(document, 'freeze', callback)
  onResume = (callback: () => void): void => this.listen(document, 'resume', callback)
  onFocus = (callback: () => void): void => this.listen(window, 'focus', callback)
  /** A frame inside the page takes the focus from the window, not from the client. */
  onBlur = (callback: () => void): void => this.listen(window, 'blur', () => document.hasFocus() || callback())

  cleanup(): void {
    this.listening.abort()
    this.listening = new AbortController()
    this.messageHandler = null
    this.downloadHandler = null
  }

  private listen(target: EventTarget, event: string, callback: () => void): void {
    target.addEventListener(event, () => callback(), { signal: this.listening.signal })
  }

  /** Others write addresses too, and one with a script in it would run as the client. */
  private isOutside(url: string, operation: string, protocols = ['http:', 'https:']): boolean {
    if (!this.validateUrl(url, operation)) return false
    if (protocols.includes(URL.parse(url)?.protocol ?? '')) return true
    this.log(LogLevel.WARN, `${operation}: 不支持的协议: ${url}`)
    return false
  }

  /** A page of the client in a tab that shares the sign-in, but can't reach back: outside pages may follow in it. */
  private openPage(route: string): void {
    const tab = open(new URL(`#${route}`, location.href), '_blank')
    if (tab) tab.opener = null
  }

  private async download(fileUrl: string, fileName: string): Promise<void> {
    const preparing = setTimeout(() => this.tell('info', 'preparing'), PREPARING_NOTICE_MS)
    try {
      await this.save(fileUrl, fileName)
    } catch (error) {
      this.log(LogLevel.ERROR, `文件下载失败: ${fileName}`, error)
      this.tell('error', 'failed')
    }
    clearTimeout(preparing)
    this.downloadHandler?.(fileUrl, fileName)
  }

  /** Fetches files of other servers first: a link to them would replace the client or ignore `fileName`. */
  private async save(fileUrl: string, fileName: string): Promise<void> {
    if (new URL(fileUrl).origin === location.origin) return this.saveAs(fileUrl, fileName)
    const response = await fetch(fileUrl)
    if (!response.ok) throw new Error(`${response.status}`)
    const fetched = URL.createObjectURL(await response.blob())
    await this.saveAs(fetched, fileName)
    setTimeout(() => URL.revokeObjectURL(fetched), REVOKE_DELAY_MS)
  }

  private saveAs(address: string, fileName: string): Promise<void> {
    return this.saveInOrder(async () => {
      this.createDownloadLink(address, fileName)
      await promiseTimeout(BETWEEN_FILES_MS)
    })
  }

  private tell(type: 'info' | 'error', status: 'preparing' | 'failed'): void {
    this.messageHandler?.(type, hookTranslate(`common.download.status.${status}`))
  }
}
