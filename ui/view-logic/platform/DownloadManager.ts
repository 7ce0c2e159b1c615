import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

const DEFAULT_TIMEOUT_MS = 30_000

interface RunningDownload {
  url: string
  timeout: ReturnType<typeof setTimeout>
}

const createDefaultName = (): string => `download-${Date.now()}`

/** Returns the given name, or else the last part of the URL path. */
export function resolveDownloadFileName(url: string | undefined, fileName: string | undefined): string {
  const given = fileName?.trim()
  if (given) return given
  if (!url) return createDefaultName()
  try {
    const [path = ''] = decodeURIComponent(url).split(/[?#]/)
    return path.split('/').at(-1) || createDefaultName()
  } catch (error) {
    console.warn('[DownloadManager] Failed to parse file name, falling back to default name', error)
    return createDefaultName()
  }
}

/** Prevents a second download of the same file while the first one runs. */
class DownloadManager {
  private readonly downloadingFiles = new Map<string, RunningDownload>()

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

  /** Releases every name of the address: the host downloads it once and reports a single name. */
  finishDownload(url: string): void {
    for (const [key, download] of this.downloadingFiles) if (download.url === url) this.release(key)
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
