import { computed, onScopeDispose, ref } from 'vue'
import { type DownloadStatus, IpcChannel } from '../../../bridge/channels'
import type { EventListener } from '../../../bridge/desktopBridge'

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

const keyOf = (fileUrl: string, fileName: string): string => `${fileUrl}_${fileName}`

/** The list of running and just finished downloads, as the desktop host reports them. */
export function useDownloads() {
  const downloadList = ref<DownloadProgressItem[]>([])
  const removals = new Map<string, ReturnType<typeof setTimeout>>()

  function keep(key: string): void {
    clearTimeout(removals.get(key))
    removals.delete(key)
  }

  function removeDownload(key: string): void {
    keep(key)
    downloadList.value = downloadList.value.filter((item) => item.key !== key)
  }

  function addOrUpdateDownload(
    fileUrl: string,
    fileName: string,
    downloadedSize: number,
    totalSize: number,
    status: DownloadStatus,
  ): void {
    const key = keyOf(fileUrl, fileName)
    const item: DownloadProgressItem = {
      key,
      fileUrl,
      fileName,
      downloadedSize,
      totalSize,
      progress: totalSize > 0 ? Math.round((downloadedSize / totalSize) * 100) : 0,
      status,
      timestamp: Date.now(),
    }
    const index = downloadList.value.findIndex((known) => known.key === key)
    if (index < 0) downloadList.value.push(item)
    else downloadList.value[index] = item
    // A file that is fetched again is a new download: the end of the last one no longer removes it.
    keep(key)
    if (status === 'complete' || status === 'error')
      removals.set(key, setTimeout(removeDownload, FINISHED_STAYS_MS, key))
  }

  const hear: EventListener<typeof IpcChannel.DOWNLOAD_PROGRESS> = (_delivery, ...report) =>
    addOrUpdateDownload(...report)
  const bridge = globalThis.desktopBridge?.ipcBridge
  bridge?.on(IpcChannel.DOWNLOAD_PROGRESS, hear)
  onScopeDispose(() => {
    bridge?.removeListener(IpcChannel.DOWNLOAD_PROGRESS, hear)
    for (const timer of removals.values()) clearTimeout(timer)
  })

  return {
    downloadList,
    activeDownloadsCount: computed(
      () => downloadList.value.filter(({ status }) => status === 'start' || status === 'progress').length,
    ),
    addOrUpdateDownload,
    removeDownload,
  }
}
