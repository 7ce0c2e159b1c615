import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { withoutOverrides } from '@/utils/readingOrder'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import { type CloudDiskFolderItem, CloudDiskType } from '../types'
import { copyShareFolderLink } from './copyShareFolderLink'
import { deleteFolder } from './deleteFolder'
import { downloadFolder } from './downloadFolder'
import { forwardFolder } from './forwardFolder'
import { showProperties } from './showProperties'

interface Options {
  diskType: () => CloudDiskType
  enter: (folder: CloudDiskFolderItem) => void
  deleted: () => void
}

/** What can be done with a folder of the disk. */
export function useFolderMenu({ diskType, enter, deleted }: Options) {
  const windowControl = useInjectWindowControl()
  const userStore = useUserStore()

  function openFolderDirectory({ id, folderName }: CloudDiskFolderItem): void {
    try {
      windowControl.openDirectory(`folder://${id}`, withoutOverrides(folderName))
    } catch (error) {
      console.error('Folder not opened:', error)
      messageError(hookTranslate('plugins.cloudDisk.folderGrid.messages.openDirectoryFailed'))
    }
  }

  return {
    showFolderMenu(folder: CloudDiskFolderItem, event: MouseEvent): void {
      const isOwn = folder.ownerId === userStore.user?.id
      const remove = async (): Promise<unknown> => (await deleteFolder(folder, diskType())) && deleted()
      const mayShare = isOwn || diskType() === CloudDiskType.TEAM
      showContextMenu(event, [
        ...(mayShare
          ? [
              { label: hookTranslate('common.menu.share'), onClick: () => forwardFolder(folder, diskType()) },
              { label: hookTranslate('common.menu.copyShareLink'), onClick: () => copyShareFolderLink(folder) },
            ]
          : []),
        {
          label: hookTranslate('common.menu.download'),
          onClick: () => downloadFolder(folder, diskType(), windowControl),
        },
        ...(isOwn ? [{ label: hookTranslate('common.menu.delete'), onClick: remove }] : []),
        windowControl.isWeb
          ? { label: hookTranslate('plugins.cloudDisk.folderGrid.openInCloud'), onClick: () => enter(folder) }
          : { label: hookTranslate('common.menu.openDirectory'), onClick: () => openFolderDirectory(folder) },
        { label: hookTranslate('common.menu.properties'), onClick: () => showProperties({ item: folder }) },
      ])
    },
  }
}
