/*
 * Builds the context menu for a right-clicked folder and hands it to showContextMenu. Ownership,
 * the open disk and the kind of client decide which entries it gets, and the order of the add
 * calls is the order on screen. Each handler passes the folder to a sibling function or back to
 * the page through the enter and deleted callbacks.
 */
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { type ContextMenuEntry, showContextMenu } from '@/view-logic/menu/showContextMenu'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import { type CloudDiskFolderItem, CloudDiskType } from '../types'
import { copyShareFolderLink } from './copyShareFolderLink'
import { deleteFolder } from './deleteFolder'
import { downloadFolder } from './downloadFolder'
import { forwardFolder } from './forwardFolder'
import { showProperties } from './showProperties'

interface Options {
  /**
   * A getter that is read on each right click, so one menu instance follows the page when its disk
   * changes.
   */
  diskType: () => CloudDiskType
  enter: (folder: CloudDiskFolderItem) => void
  deleted: () => void
}

export function useFolderMenu({ diskType, enter, deleted }: Options) {
  const windowControl = useInjectWindowControl()
  const userStore = useUserStore()

  function openFolderDirectory({ id, folderName }: CloudDiskFolderItem): void {
    try {
      windowControl.openDirectory(`folder://${id}`, stripBidiOverrides(folderName))
    } catch (error) {
      console.error('Folder not opened:', error)
      messageError(hookTranslate('plugins.cloudDisk.folderGrid.messages.openDirectoryFailed'))
    }
  }

  return {
    handleFolderRightClick(folder: CloudDiskFolderItem, event: MouseEvent): void {
      const isOwn = folder.ownerId === userStore.user?.id
      // Read once per menu: its entries keep acting on this disk even if the page switches before
      // one is chosen.
      const disk = diskType()
      const entries: ContextMenuEntry[] = []
      const add = (key: string, onClick: () => unknown): unknown => entries.push({ label: hookTranslate(key), onClick })

      // On a team disk anyone may share a folder; elsewhere only its owner gets these two entries.
      if (isOwn || disk === CloudDiskType.TEAM) {
        add('common.menu.share', () => forwardFolder(folder, disk))
        add('common.menu.copyShareLink', () => copyShareFolderLink(folder))
      }
      add('common.menu.download', () => downloadFolder(folder, disk, windowControl))
      // The page is told only after a truthy result, so a deletion that did not happen triggers no
      // update.
      if (isOwn) add('common.menu.delete', async () => (await deleteFolder(folder, disk)) && deleted())
      if (windowControl.isWeb) add('plugins.cloudDisk.folderGrid.openInCloud', () => enter(folder))
      else add('common.menu.openDirectory', () => openFolderDirectory(folder))
      add('common.menu.properties', () => showProperties({ item: folder }))
      showContextMenu(event, entries)
    },
  }
}
