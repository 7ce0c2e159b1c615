import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

const DEFAULT_TIMEOUT_MS = 30_000

interface Mark {
  url: string
  timeout: ReturnType<typeof setTimeout>
}

const nameOfNow = (): string => `download-${Date.now()}`

/** The given name, else the last part of the address. */
export function resolveDownloadFileName(url: string | undefined, fileName: string | undefined): string {
  const given = fileName?.trim()
  if (given) return given
  if (!url) return nameOfNow()
  try {
    const [path = ''] = decodeURIComponent(url).split(/[?#]/)
    return path.split('/').at(-1) || nameOfNow()
  } catch (error) {
    console.warn('[DownloadManager] Failed to parse file name, falling back to default name', error)
    return nameOfNow()
  }
}

/** Keeps a view from asking the host for a download that still runs. */
class DownloadManager {
  private readonly downloadingFiles = new Map<string, Mark>()

  generateFileKey(url: string, fileName: string): string {
    return `${url}_${resolveDownloadFileName(url, fileName)}`
  }

  isDownloading(url: string, fileName: string): boolean {
    return this.downloadingFiles.has(this.generateFileKey(url, fileName))
  }

  startDownload(url: string, fileName: string, timeoutMs = DEFAULT_TIMEOUT_MS): boolean {
    const key = this.generateFileKey(url, fileName)
    if (this.downloadingFiles.has(key)) {
      console.warn(`[DownloadManager] File already downloading: ${fileName}`)
      messageWarning(hookTranslate('common.download.messages.inProgress'))
      return false
    }
    const timeout = setTimeout(() => {
      this.release(key)
      console.warn(`[DownloadManager] Download timeout, clearing status: ${fileName}`)
    }, timeoutMs)
    this.downloadingFiles.set(key, { url, timeout })
    return true
  }

  /** The host fetches an address once at a time, whatever names it is asked for by, and reports the one it stored. */
  finishDownload(url: string): void {
    for (const [key, mark] of this.downloadingFiles) if (mark.url === url) this.release(key)
  }

  cancelDownload(url: string, fileName: string): void {
    this.release(this.generateFileKey(url, fileName))
  }

  clearAll(): void {
    for (const key of this.getDownloadingFiles()) this.release(key)
  }

  getDownloadingCount(): number {
    return this.downloadingFiles.size
  }

  getDownloadingFiles(): string[] {
    return [...this.downloadingFiles.keys()]
  }

  private release(key: string): void {
    clearTimeout(this.downloadingFiles.get(key)?.timeout)
    this.downloadingFiles.delete(key)
  }
}

export const downloadManager = new DownloadManager()
