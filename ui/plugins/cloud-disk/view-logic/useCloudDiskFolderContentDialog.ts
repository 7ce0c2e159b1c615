import { computed, shallowRef } from 'vue'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { PATIENCE_MS } from '@/view-logic/platform/useIsSlow'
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
  /** Of the folder itself. */
  name?: string
}

type State = { is: 'loading' } | { is: 'done'; content: Content } | { is: 'failed'; reason: string }

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.folderContent.${key}`, values)

/** A folder from a chat, through which the user walks in a dialog. */
export function useCloudDiskFolderContentDialog({ folder, diskType, shareKey }: OpenedFolder) {
  const userStore = useUserStore()
  /** What is shown, with the way to it from the folder that was opened. */
  const view = shallowRef<{ path: readonly CloudDiskBreadcrumbItem[]; state: State }>({
    path: [folder],
    state: { is: 'loading' },
  })
  /** Where the user went last; whatever comes for another folder comes too late. */
  let target = view.value.path

  /** Without an id the folder of the share itself. */
  async function loadShareFolderContent(key: string, folderId?: string): Promise<Content> {
    const answer = await CloudDiskApi.getShareFolderContent(key, folderId)
    if (!answer?.valid) throw new Error('The share has ended')
    const { folders, files, allowEdit, expireTime, currentFolderName: name } = answer
    const share = { allowEdit: allowEdit === true, expireTime: Number(expireTime) || 0 }
    return { folders: folders ?? [], files: files ?? [], share, name }
  }

  async function loadOwnFolderContent(folderId: string): Promise<Content> {
    const [folders, files] = await Promise.all([
      CloudDiskApi.getFolders(diskType, folderId),
      CloudDiskApi.getFiles(diskType, { folderId }),
    ])
    return { folders: folders ?? [], files: files ?? [] }
  }

  async function loadFolderContent(way = target): Promise<void> {
    const path = [...way]
    target = path
    const show = (state: State): void => {
      if (target === path) view.value = { path, state }
    }
    const patience = setTimeout(() => show({ is: 'loading' }), PATIENCE_MS)
    const below = path.slice(1).at(-1)
    try {
      const content = await (shareKey
        ? loadShareFolderContent(shareKey, below?.id)
        : loadOwnFolderContent((below ?? folder).id))
      // It may have another name by now.
      if (content.name && !below) path[0] = { id: folder.id, name: content.name }
      show({ is: 'done', content })
    } catch (error) {
      console.error('Folder not loaded:', error)
      show({ is: 'failed', reason: text(`messages.${shareKey ? 'shareInvalid' : 'loadFailed'}`) })
    } finally {
      clearTimeout(patience)
    }
  }
  void loadFolderContent()
  folderUpdated.on(() => loadFolderContent())

  return {
    state: computed(() => view.value.state),
    path: computed(() => view.value.path),
    handleFolderDeleted: () => loadFolderContent(),
    openSubFolder: ({ id, folderName }: CloudDiskFolderItem) =>
      loadFolderContent([...view.value.path, { id, name: folderName }]),
    /** Without an index, back to the folder that was opened. */
    navigateToFolder: (_folderId: string, index = -1) => loadFolderContent(view.value.path.slice(0, index + 2)),

    async deleteFile({ id, ownerId, fileName }: CloudDiskFileItem): Promise<void> {
      if (ownerId !== userStore.user?.id) {
        messageWarning(text('messages.ownerOnly'))
        return
      }
      const isMeant = await askToConfirm({
        text: text('confirm.deleteFile', { name: stripBidiOverrides(fileName) }),
        title: hookTranslate('common.dialog.deleteTitle'),
        confirmText: hookTranslate('common.actions.delete'),
      })
      if (!isMeant) return
      try {
        await CloudDiskApi.deleteFile(id)
        messageSuccess(text('messages.deleteSuccess'))
        await loadFolderContent()
      } catch (error) {
        console.error('File not deleted:', error)
        messageError(text('messages.deleteFailed'))
      }
    },
  }
}
