/*
 * Tracks file downloads by the progress events of the desktop host. Each event replaces the entry
 * in a plain map, and a throttled refresh copies the map into the reactive list that the page
 * shows. Finished and failed entries are removed after a delay. Without a desktop bridge nothing
 * is subscribed, but the returned functions still work.
 */
import { useThrottleFn } from '@vueuse/core'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { type DownloadStatus, IpcChannel } from '../../../bridge/channels'
import type { EventListener } from '../../../bridge/desktopBridge'

export interface DownloadProgressItem {
  key: string
  fileUrl: string
  fileName: string
  downloadedSize: number
  totalSize: number
  /** In percent, rounded; 0 while the size is unknown. */
  progress: number
  status: DownloadStatus
  timestamp: number
}

const REMOVE_DELAY_MS = 3000

// A folder download reports progress hundreds of times per second.
const REFRESH_MS = 100

/** The running and just finished downloads that the desktop host reports. */
export function useDownloads() {
  // Not reactive: changes become visible through `refresh`. An updated entry keeps its place,
  // because a map keeps the position of an existing key.
  const items = new Map<string, DownloadProgressItem>()
  const downloadList = shallowRef<readonly DownloadProgressItem[]>([])
  // The last argument adds a trailing call, without which the final report of a quick series could
  // stay invisible.
  const refresh = useThrottleFn(
    () => {
      downloadList.value = [...items.values()]
    },
    REFRESH_MS,
    true,
  )

  function removeDownload(key: string): void {
    items.delete(key)
    void refresh()
  }

  function addOrUpdateDownload(
    fileUrl: string,
    fileName: string,
    downloadedSize: number,
    totalSize: number,
    status: DownloadStatus,
  ): void {
    // A new object per report, since the removal below recognises a newer report by identity. 2 of
    // 3 bytes give 67 percent; the check for a positive size avoids dividing by zero.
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
    items.set(item.key, item)
    void refresh()
    if (status !== 'complete' && status !== 'error') return
    setTimeout(() => {
      // Unless the same file is being downloaded again.
      if (items.get(item.key) === item) removeDownload(item.key)
    }, REMOVE_DELAY_MS)
  }

  const bridge = globalThis.desktopBridge?.ipcBridge
  // Drops the first argument of the event and passes the rest on in the order
  // `addOrUpdateDownload` expects.
  const onProgress: EventListener<typeof IpcChannel.DOWNLOAD_PROGRESS> = (_delivery, ...progress) =>
    addOrUpdateDownload(...progress)
  bridge?.on(IpcChannel.DOWNLOAD_PROGRESS, onProgress)
  // Needs the same function object that was registered, so that other listeners on the channel
  // stay attached.
  onScopeDispose(() => bridge?.removeListener(IpcChannel.DOWNLOAD_PROGRESS, onProgress))

  return {
    downloadList,
    activeDownloadsCount: computed(
      () => downloadList.value.filter(({ status }) => status === 'start' || status === 'progress').length,
    ),
    addOrUpdateDownload,
    removeDownload,
  }
}
