import { computed, shallowRef } from 'vue'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createAnswers } from '@/utils/answers'
import { withoutOverrides } from '@/utils/readingOrder'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskBreadcrumbItem, CloudDiskFileItem, CloudDiskFolderItem, CloudDiskType } from '../types'
import { folderUpdated } from './folderUpdated'

export interface OpenedFolder {
  folder: CloudDiskBreadcrumbItem
  diskType: CloudDiskType
  /** Without it the folder is read with the user's own rights. */
  shareKey?: string
}

interface Content {
  folders: readonly CloudDiskFolderItem[]
  files: readonly CloudDiskFileItem[]
  /** What the share allows, where it is one. */
  share?: { allowEdit: boolean; expireTime: number }
}

type State = { is: 'loading' } | { is: 'done'; content: Content } | { is: 'failed'; reason: string }

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.folderContent.${key}`, values)

/** A folder from a chat, through which the user walks in a dialog. */
export function useCloudDiskFolderContentDialog({ folder, diskType, shareKey }: OpenedFolder) {
  const userStore = useUserStore()
  const answers = createAnswers()
  /** From the folder that was opened down to the one that is shown. */
  const path = shallowRef<readonly CloudDiskBreadcrumbItem[]>([folder])
  const state = shallowRef<State>({ is: 'loading' })

  async function fetchShared(key: string, folderId: string): Promise<Content> {
    const answer = await CloudDiskApi.getShareFolderContent(key, folderId)
    if (!answer?.valid) throw new Error('The share has ended')
    const { folders, files, allowEdit, expireTime, currentFolderName: name } = answer
    // It may have another name by now.
    if (name && !folderId) path.value = [{ ...folder, name }, ...path.value.slice(1)]
    const share = { allowEdit: allowEdit === true, expireTime: Number(expireTime) || 0 }
    return { folders: folders ?? [], files: files ?? [], share }
  }

  async function fetchOwn(folderId: string): Promise<Content> {
    const [folders, files] = await Promise.all([
      CloudDiskApi.getFolders(diskType, folderId),
      CloudDiskApi.getFiles(diskType, { folderId }),
    ])
    return { folders: folders ?? [], files: files ?? [] }
  }

  async function load(way = path.value): Promise<void> {
    path.value = way
    state.value = { is: 'loading' }
    // Only the folder that the user went to last is shown.
    answers.drop()
    const mayUse = answers.ask()
    const folderId = way.at(-1)?.id ?? folder.id
    try {
      const content = await (shareKey ? fetchShared(shareKey, way.length > 1 ? folderId : '') : fetchOwn(folderId))
      if (mayUse()) state.value = { is: 'done', content }
    } catch (error) {
      console.error('Folder not loaded:', error)
      const reason = text(`messages.${shareKey ? 'shareInvalid' : 'loadFailed'}`)
      if (mayUse()) state.value = { is: 'failed', reason }
    }
  }
  void load()
  folderUpdated.on(() => load())

  return {
    state,
    rootName: computed(() => path.value[0]?.name ?? ''),
    /** The steps below the folder that was opened. */
    breadcrumbPath: computed(() => path.value.slice(1)),
    reload: () => load(),
    openSubFolder: ({ id, folderName }: CloudDiskFolderItem) => load([...path.value, { id, name: folderName }]),
    /** Without an index, back to the folder that was opened. */
    navigateToFolder: (_folderId: string, index = -1) => load(path.value.slice(0, index + 2)),

    async deleteFile({ id, ownerId, fileName }: CloudDiskFileItem): Promise<void> {
      if (ownerId !== userStore.user?.id) {
        messageWarning(text('messages.ownerOnly'))
        return
      }
      const isMeant = await askToConfirm({
        text: text('confirm.deleteFile', { name: withoutOverrides(fileName) }),
        title: hookTranslate('common.dialog.deleteTitle'),
        confirmText: hookTranslate('common.actions.delete'),
      })
      if (!isMeant) return
      try {
        await CloudDiskApi.deleteFile(id)
        messageSuccess(text('messages.deleteSuccess'))
        await load()
      } catch (error) {
        console.error('File not deleted:', error)
        messageError(text('messages.deleteFailed'))
      }
    },
  }
}
