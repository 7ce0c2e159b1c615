import { computed, onScopeDispose, shallowRef } from 'vue'
import { type DownloadStatus, IpcChannel } from '../../../bridge/channels'

export interface DownloadProgressItem {
  key: string
  fileUrl: string
  fileName: string
  downloadedSize: number
  totalSize: number
  /** Whole per cent; 0 while the size is unknown. */
  progress: number
  status: DownloadStatus
  timestamp: number
}

const FINISHED_STAYS_MS = 3000

/** The list of running and just finished downloads, as the desktop host reports them. */
export function useDownloads() {
  const downloadList = shallowRef<readonly DownloadProgressItem[]>([])

  function removeDownload(key: string): void {
    downloadList.value = downloadList.value.filter((item) => item.key !== key)
  }

  function addOrUpdateDownload(
    fileUrl: string,
    fileName: string,
    downloadedSize: number,
    totalSize: number,
    status: DownloadStatus,
  ): void {
    const item: DownloadProgressItem = {
      key: `${fileUrl}_${fileName}`,
      fileUrl,
      fileName,
      downloadedSize,
      totalSize,
      progress: totalSize > 0 ? Math.round((downloadedSize / totalSize) * 100) : 0,
      status,
      timestamp: Date.now(),
    }
    const list = downloadList.value
    const index = list.findIndex(({ key }) => key === item.key)
    downloadList.value = index < 0 ? [...list, item] : list.with(index, item)
    if (status !== 'complete' && status !== 'error') return
    // Only this end: the same file may be on its way again by then.
    setTimeout(() => {
      downloadList.value = downloadList.value.filter((entry) => entry !== item)
    }, FINISHED_STAYS_MS)
  }

  const bridge = globalThis.desktopBridge?.ipcBridge
  bridge?.on(IpcChannel.DOWNLOAD_PROGRESS, (_delivery, ...report) => addOrUpdateDownload(...report))
  onScopeDispose(() => bridge?.removeAllListeners(IpcChannel.DOWNLOAD_PROGRESS))

  return {
    downloadList,
    activeDownloadsCount: computed(
      () => downloadList.value.filter(({ status }) => status === 'start' || status === 'progress').length,
    ),
    addOrUpdateDownload,
    removeDownload,
  }
}
