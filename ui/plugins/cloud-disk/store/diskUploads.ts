import type { MessageHandler } from 'element-plus'
import { signInSignal } from '@/api/session'
import { messageWarning, toast } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import type { CloudDiskType } from '../types'
import { createFolderUpload } from './folderUpload'
import { onSessionEnd } from './sessionEnd'
import { restoreTasks } from './uploadTasks'
import { useCloudDiskUploadQueue } from './useCloudDiskUploadQueue'

/** All uploads to a disk. They go on whatever page is open, until the user signs out. */
function createDiskUploads(diskType: CloudDiskType) {
  const end = new AbortController()
  const signal = AbortSignal.any([signInSignal(), end.signal])
  const { interrupted, ...lists } = restoreTasks(diskType, signal)
  /** Reload the open pages of the disk. */
  const pages = new Set<() => Promise<unknown>>()
  const isShown = (): boolean => pages.size > 0

  /** Stay until the user closes them or opens the disk, which lists the failed uploads. */
  const notices: MessageHandler[] = []
  const closeNotices = (): void => {
    for (const notice of notices.splice(0)) notice.close()
  }
  signal.addEventListener('abort', closeNotices)

  function warn(text: string): void {
    if (isShown()) messageWarning(text)
    else notices.push(toast('warning', text, { duration: 0, showClose: true }))
  }
  if (interrupted) {
    const disk = hookTranslate(`plugins.cloudDisk.index.${diskType}.title`)
    warn(hookTranslate('plugins.cloudDisk.uploadQueue.messages.interruptedNotice', { count: interrupted, disk }))
  }

  const refreshAfterUpload = () => Promise.allSettled([...pages].map((reload) => reload()))
  const context = { diskType, signal, ...lists, isShown, refreshAfterUpload, warn }
  const queue = useCloudDiskUploadQueue(context)
  return {
    signal,
    end: () => end.abort(),
    queue,
    folder: createFolderUpload(context),
    /** Registers an open page by what reloads it; the returned function is for when it is left. */
    openPage(reload: () => Promise<unknown>): () => void {
      pages.add(reload)
      closeNotices()
      return () => {
        pages.delete(reload)
        queue.forgetConfirmations()
      }
    },
  }
}

const disks = new Map<CloudDiskType, ReturnType<typeof createDiskUploads>>()
onSessionEnd(() => {
  for (const uploads of disks.values()) uploads.end()
})

export function uploadsTo(diskType: CloudDiskType): ReturnType<typeof createDiskUploads> {
  const known = disks.get(diskType)
  if (known && !known.signal.aborted) return known
  const uploads = createDiskUploads(diskType)
  disks.set(diskType, uploads)
  return uploads
}
