import { computed, shallowRef } from 'vue'
import { messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { abortable, createSerialQueue } from '@/utils/async'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import { type CloudDiskUploadTask, createTask, sendFile, type UploadContext } from './sendFile'

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.${key}`, values)
const isActive = ({ status }: CloudDiskUploadTask): boolean => status === 'pending' || status === 'uploading'

/** The files that go to a disk, one after another; those that were dropped or picked together are a batch. */
export function createUploadQueue({ diskType, signal, tellArrival }: UploadContext) {
  const tasks = shallowRef<readonly CloudDiskUploadTask[]>([])
  const activeCount = computed(() => tasks.value.filter(isActive).length)
  /** Folder and name of whatever may be replaced without another question. */
  const confirmedOverwriteEntries = new Set<string>()
  const sendInOrder = createSerialQueue()

  async function askToOverwrite(name: string, folderId: string): Promise<void> {
    const entry = `${folderId}:${name}`
    if (confirmedOverwriteEntries.has(entry)) return
    if (!(await abortable(CloudDiskApi.checkEntryExists(diskType, name, folderId), signal))) return
    const isMeant = await askToConfirm({
      text: text('uploadDialog.messages.overwriteConfirmMessage', { name: stripBidiOverrides(name) }),
      title: text('uploadDialog.messages.overwriteConfirmTitle'),
      confirmText: text('uploadDialog.messages.overwriteConfirmAction'),
      isLasting: true,
    })
    if (!isMeant) throw new CloudDiskApiError(text('uploadQueue.messages.cancelled'))
    confirmedOverwriteEntries.add(entry)
  }

  async function sendBatch(files: readonly File[], folderId: string): Promise<void> {
    const batch = files.map((file) => ({ file, task: createTask(file.name, {}) }))
    tasks.value = [...tasks.value, ...batch.map(({ task }) => task)]
    for (const { file, task } of batch) {
      const ask = (): Promise<void> => askToOverwrite(file.name, folderId)
      await sendFile(task, { file, folderId, diskType, signal, ask })
      if (signal.aborted) return
    }
    const count = batch.filter(({ task }) => task.status === 'success').length
    if (!count) return
    await tellArrival()
    if (!signal.aborted) messageSuccess(text('uploadQueue.messages.batchSuccess', { count }))
  }

  return {
    tasks,
    activeCount,
    hasVisibleTasks: computed(() => tasks.value.length > 0),
    /** Done when this batch is. */
    enqueueFiles(files: readonly File[], folderId: string): Promise<void> {
      return files.length ? sendInOrder(() => sendBatch(files, folderId)) : Promise.resolve()
    },
    clearCompleted(): void {
      tasks.value = tasks.value.filter(isActive)
    },
    dismissAll(): void {
      if (activeCount.value) {
        messageWarning(text('uploadQueue.messages.uploadingBlocked'))
        return
      }
      tasks.value = []
      confirmedOverwriteEntries.clear()
    },
  }
}
