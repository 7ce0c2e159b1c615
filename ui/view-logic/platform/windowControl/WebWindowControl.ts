import { hookTranslate } from '@/locales'
import { getFileExtension } from '@/utils/fileTypes'
import { BaseWindowControl, LogLevel } from './BaseWindowControl'
import type { IWindowControl } from './IWindowControl'

/** What browsers show by themselves. Pages and drawings are not among it: the scripts in them could act as the user. */
const SHOWN = ['pdf', 'txt', 'png', 'jpg', 'jpeg', 'gif', 'bmp', 'webp', 'mp4', 'webm', 'mp3', 'wav', 'ogg']

/** A browser keeps few lines to one server, and the chats need theirs. */
const DOWNLOADS_AT_ONCE = 3
/** Browsers drop, without a word, what a page wants to save beyond ten files in a second. */
const BETWEEN_FILES_MS = 125
const PATIENCE_MS = 1000
/** Until then the browser has surely begun to save a file. */
const HAND_OVER_MS = 60_000

const nothing = (): void => {}

/** A file that nobody takes would be opened, by some browsers in place of the client. Texts with markup take theirs. */
function refuseFiles(event: DragEvent): void {
  const { dataTransfer, target, defaultPrevented } = event
  const isTaken = defaultPrevented || (target instanceof HTMLElement && target.isContentEditable)
  if (isTaken || !dataTransfer?.types.includes('Files')) return
  event.preventDefault()
  dataTransfer.dropEffect = 'none'
}

/** The client in a browser: tabs are its windows, and files go where the browser puts them. */
export class WebWindowControl extends BaseWindowControl implements IWindowControl {
  readonly isWeb = true
  protected readonly className = 'WebWindowControl'
  private downloads = 0
  private readonly waiting: (() => void)[] = []
  private turn: Promise<unknown> = Promise.resolve()
  private listening = new AbortController()

  notification = nothing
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
    // A server tells the kind of a file by its address, whatever name its sender gave it.
    const isShown = [fileName, new URL(fileUrl).pathname].every((name) => SHOWN.includes(getFileExtension(name)))
    if (isShown) open(fileUrl, '_blank', 'noopener')
    else void this.download(fileUrl, fileName)
  }

  saveFileToLocal(fileUrl: string, fileName: string): void {
    if (!this.isOutside(fileUrl, 'saveFileToLocal') || !this.validateFileName(fileName, 'saveFileToLocal')) return
    void this.download(fileUrl, fileName)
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
    if (this.downloads < DOWNLOADS_AT_ONCE) this.downloads++
    else await new Promise<void>((resolve) => this.waiting.push(resolve))
    const patience = setTimeout(() => this.tell('info', 'preparing'), PATIENCE_MS)
    try {
      await this.save(fileUrl, fileName)
    } catch (error) {
      this.log(LogLevel.ERROR, `文件下载失败: ${fileName}`, error)
      this.tell('error', 'failed')
    }
    clearTimeout(patience)
    this.downloadHandler?.(fileUrl, fileName)
    const next = this.waiting.shift()
    if (next) next()
    else this.downloads--
  }

  /** Files of other servers would open in place of the client, or be saved under their server's names for them. */
  private async save(fileUrl: string, fileName: string): Promise<void> {
    if (new URL(fileUrl).origin === location.origin) return this.handOver(fileUrl, fileName)
    const response = await fetch(fileUrl)
    if (!response.ok) throw new Error(`${response.status}`)
    const fetched = URL.createObjectURL(await response.blob())
    await this.handOver(fetched, fileName)
    setTimeout(() => URL.revokeObjectURL(fetched), HAND_OVER_MS)
  }

  private async handOver(address: string, fileName: string): Promise<void> {
    const turn = this.turn
    this.turn = turn.then(() => new Promise((resolve) => setTimeout(resolve, BETWEEN_FILES_MS)))
    await turn
    this.createDownloadLink(address, fileName)
  }

  private tell(type: 'info' | 'error', status: 'preparing' | 'failed'): void {
    this.messageHandler?.(type, hookTranslate(`common.download.status.${status}`))
  }
}
