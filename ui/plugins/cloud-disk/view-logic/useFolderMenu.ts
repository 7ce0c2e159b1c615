import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { withoutOverrides } from '@/utils/readingOrder'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import type { CloudDiskFolderItem, CloudDiskType } from '../types'
import { downloadFolder } from './downloadFolder'

interface Options {
  diskType: () => CloudDiskType
  enter: (folder: CloudDiskFolderItem) => void
}

/** What can be done with a folder of the disk. */
export function useFolderMenu({ diskType, enter }: Options) {
  const windowControl = useInjectWindowControl()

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
      showContextMenu(event, [
        {
          label: hookTranslate('common.menu.download'),
          onClick: () => downloadFolder(folder, diskType(), windowControl),
        },
        windowControl.isWeb
          ? { label: hookTranslate('plugins.cloudDisk.folderGrid.openInCloud'), onClick: () => enter(folder) }
          : { label: hookTranslate('common.menu.openDirectory'), onClick: () => openFolderDirectory(folder) },
      ])
    },
  }
}
