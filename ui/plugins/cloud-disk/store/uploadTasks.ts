import { useEventListener, watchThrottled } from '@vueuse/core'
import { computed, effectScope, type ShallowRef, shallowReactive, shallowRef } from 'vue'
import { hookTranslate } from '@/locales'
import type { CloudDiskType } from '../types'
import { createMissingUploads } from './missingUploads'

/** A row of the upload list: a file, or a folder with all its files. */
export interface CloudDiskUploadTask {
  id: string
  fileName: string
  status: 'pending' | 'uploading' | 'success' | 'error'
  percent: number
  /** Why it failed. */
  errorMessage?: string
  /** The user kept the file that has the same name on the disk. */
  isDeclined?: boolean
}

export type TaskList = ShallowRef<readonly CloudDiskUploadTask[]>

export const isActive = ({ status }: CloudDiskUploadTask): boolean => status === 'pending' || status === 'uploading'
export const isMissing = ({ status, isDeclined }: CloudDiskUploadTask): boolean => status !== 'success' && !isDeclined
export const hasFailed = (task: CloudDiskUploadTask): boolean => isMissing(task) && !isActive(task)

let lastId = 0
/** Creates a reactive task, so that its progress redraws only its own row of the upload list. */
export function createTask<More extends object>(fileName: string, more: More): CloudDiskUploadTask & More {
  lastId += 1
  return shallowReactive({ id: `upload-${lastId}`, fileName, status: 'pending' as const, percent: 0, ...more })
}

const SAVE_INTERVAL_MS = 1000

/**
 * The upload list of a disk until `signal` aborts. It begins with the uploads that failed or were interrupted before a
 * restart or sign-out; `interrupted` counts the latter.
 */
export function restoreTasks(diskType: CloudDiskType, signal: AbortSignal) {
  const missingUploads = createMissingUploads(diskType)
  const restored = missingUploads.read()
  const reason = hookTranslate('plugins.cloudDisk.uploadQueue.messages.interrupted')
  const tasks: TaskList = shallowRef(
    restored.map(({ fileName, errorMessage = reason }) => createTask(fileName, { status: 'error', errorMessage })),
  )
  /** Files of batches that wait for their turn and have no row yet. */
  const waiting: TaskList = shallowRef([])
  const missing = computed(() =>
    [...tasks.value, ...waiting.value]
      .filter(isMissing)
      .map(({ fileName, errorMessage }) => ({ fileName, errorMessage })),
  )
  const save = (): void => missingUploads.write(missing.value)
  const scope = effectScope(true)
  scope.run(() => {
    // After sign-out the aborted uploads count as failed.
    watchThrottled(missing, () => signal.aborted || save(), { throttle: SAVE_INTERVAL_MS, immediate: true })
    useEventListener('pagehide', save)
  })
  signal.addEventListener('abort', () => {
    save()
    scope.stop()
  })
  return { tasks, waiting, interrupted: restored.filter(({ errorMessage }) => !errorMessage).length }
}
