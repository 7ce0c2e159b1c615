import { shallowReactive } from 'vue'
import { hookTranslate } from '@/locales'
import { abortable } from '@/utils/async'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import type { CloudDiskType } from '../types'

/** A file that is, was or will be on its way. */
export interface CloudDiskUploadTask {
  id: string
  fileName: string
  status: 'pending' | 'uploading' | 'success' | 'error'
  percent: number
  /** Why it failed. */
  errorMessage?: string
}

/** What all that goes to one disk has in common. */
export interface UploadContext {
  diskType: CloudDiskType
  /** Ends everything, with the sign-in at the latest. */
  signal: AbortSignal
  /** Something new lies on the disk. Done when whoever shows it does so. */
  tellArrival: () => Promise<unknown>
}

interface Delivery extends Pick<UploadContext, 'diskType' | 'signal'> {
  file: File
  folderId: string
  /** Fails when the user would rather not. */
  ask?: () => Promise<void>
}

let lastId = 0
/** Of thousands of rows only the one whose file moves redraws. */
export function createTask<More extends object>(fileName: string, more: More): CloudDiskUploadTask & More {
  lastId += 1
  return shallowReactive({ id: `upload-${lastId}`, fileName, status: 'pending' as const, percent: 0, ...more })
}

export function failTask(task: CloudDiskUploadTask, reason: unknown): void {
  const text = hookTranslate('plugins.cloudDisk.uploadDialog.messages.uploadFailed')
  Object.assign(task, { status: 'error', errorMessage: reason instanceof CloudDiskApiError ? reason.message : text })
}

/** Sends one file. Whatever goes wrong stands in its task. */
export async function sendFile(task: CloudDiskUploadTask, { file, folderId, diskType, signal, ask }: Delivery) {
  Object.assign(task, { status: 'uploading', percent: 1, errorMessage: undefined })
  try {
    signal.throwIfAborted()
    await abortable(CloudDiskApi.validateUploadFile(file, diskType), signal)
    if (ask) await abortable(ask(), signal)
    await CloudDiskApi.uploadFile(diskType, file, folderId, {
      signal,
      onProgress(sent, total) {
        task.percent = Math.min(99, Math.max(1, Math.round((sent / (total || file.size)) * 100)))
      },
    })
    Object.assign(task, { status: 'success', percent: 100 })
  } catch (error) {
    failTask(task, error)
  }
}
