import { computed } from 'vue'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskBreadcrumbItem, CloudDiskFileItem, CloudDiskFolderItem, CloudDiskType } from '../types'
import { folderUpdated } from './folderUpdated'
import { createPlaceList, usePlace } from './usePlace'

export interface OpenedFolder {
  folder: CloudDiskBreadcrumbItem
  diskType: CloudDiskType
  /** Without it the user needs their own permission. */
  shareKey?: string
}

interface Content {
  folders: readonly CloudDiskFolderItem[]
  files: readonly CloudDiskFileItem[]
  /** Absent if the folder is opened without a share. */
  share?: { allowEdit: boolean; expireTime: number }
  /** The current name of the shared folder. */
  name?: string
}

type State = { is: 'loading' } | { is: 'done'; content: Content } | { is: 'failed'; reason: string }

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.folderContent.${key}`, values)

interface Place {
  /** From the opened folder down to the current one. */
  path: readonly CloudDiskBreadcrumbItem[]
}

/** A folder from a chat, with its subfolders, in a dialog. */
export function useCloudDiskFolderContentDialog({ folder, diskType, shareKey }: OpenedFolder) {
  const userStore = useUserStore()

  /** An empty id is the shared folder itself. */
  async function loadShareFolderContent(key: string, folderId?: string): Promise<Content> {
    const response = await CloudDiskApi.getShareFolderContent(key, folderId)
    if (!response?.valid) throw new Error('The share has ended')
    const { folders, files, allowEdit, expireTime, currentFolderName: name } = response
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

  /** Folders and files arrive together: a list of one content. */
  const contents = createPlaceList<Place, Content>(
    async ({ path }) => {
      const subfolder = path.slice(1).at(-1)
      const content = shareKey
        ? loadShareFolderContent(shareKey, subfolder?.id)
        : loadOwnFolderContent((subfolder ?? folder).id)
      return [await content]
    },
    ({ path }) => path.map(({ id }) => id).join('/'),
  )
  const { place, go, target } = usePlace<Place>({ path: [folder] }, [contents])

  async function loadFolderContent({ path }: Place = target()): Promise<void> {
    const failed = await go({ path }, [contents])
    // Also when the folder was shown before: the share may have expired.
    if (failed?.length) contents.shown.value = { is: 'failed', items: [] }
  }
  void loadFolderContent()
  folderUpdated.on(() => loadFolderContent())

  /** The opened folder may have been renamed since it was sent. */
  const path = computed((): readonly CloudDiskBreadcrumbItem[] => {
    const name = contents.shown.value.items[0]?.name
    return name && place.value.path.length === 1 ? [{ id: folder.id, name }] : place.value.path
  })

  return {
    path,
    state: computed((): State => {
      const { is, items } = contents.shown.value
      if (items[0]) return { is: 'done', content: items[0] }
      if (is !== 'failed') return { is: 'loading' }
      return { is, reason: text(`messages.${shareKey ? 'shareInvalid' : 'loadFailed'}`) }
    }),
    handleFolderDeleted: () => loadFolderContent(),
    openSubFolder: ({ id, folderName }: CloudDiskFolderItem) =>
      loadFolderContent({ path: [...path.value, { id, name: folderName }] }),
    /** Without an index: the opened folder. */
    navigateToFolder: (_folderId: string, index = -1) => loadFolderContent({ path: path.value.slice(0, index + 2) }),

    async deleteFile({ id, ownerId, fileName }: CloudDiskFileItem): Promise<void> {
      if (ownerId !== userStore.user?.id) {
        messageWarning(text('messages.ownerOnly'))
        return
      }
      const isConfirmed = await askToConfirm({
        text: text('confirm.deleteFile', { name: stripBidiOverrides(fileName) }),
        title: hookTranslate('common.dialog.deleteTitle'),
        confirmText: hookTranslate('common.actions.delete'),
      })
      if (!isConfirmed) return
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
