import { signInSignal } from '@/api/session'
import type { CloudDiskType } from '../types'
import { createFolderUpload } from './folderUpload'
import { onSessionEnd } from './sessionEnd'
import { createUploadQueue } from './uploadQueue'

/** All that is on its way to a disk. It goes on whatever page the user looks at, and ends with the sign-in. */
function createDiskUploads(diskType: CloudDiskType) {
  const end = new AbortController()
  const signal = AbortSignal.any([signInSignal(), end.signal])
  const viewers = new Set<() => Promise<unknown>>()
  const context = { diskType, signal, tellArrival: () => Promise.allSettled([...viewers].map((show) => show())) }
  return {
    signal,
    end: () => end.abort(),
    queue: createUploadQueue(context),
    folder: createFolderUpload(context),
    /** Whoever shows the disk wants to know when something new lies there. Returns what ends it. */
    onArrival(show: () => Promise<unknown>): () => void {
      viewers.add(show)
      return () => viewers.delete(show)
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
