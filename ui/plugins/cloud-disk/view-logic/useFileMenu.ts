import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { type ContextMenuEntry, showContextMenu } from '@/view-logic/menu/showContextMenu'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import { type CloudDiskBreadcrumbItem, type CloudDiskFileItem, CloudDiskType } from '../types'
import { downloadCloudDiskFile, getCloudDiskFileDownloadInfo } from './downloadCloudDiskFile'
import { forwardFiles } from './forwardFiles'
import { showProperties } from './showProperties'

interface Options {
  /** The files to forward when the user forwards this one. */
  selectionOf: (file: CloudDiskFileItem) => readonly CloudDiskFileItem[]
  /** The path of the listed files. */
  breadcrumb: () => readonly CloudDiskBreadcrumbItem[]
  /** Opens the folder of a file; absent where that is not possible. */
  locate?: (file: CloudDiskFileItem) => void
  remove: (file: CloudDiskFileItem) => void
}

export function useFileMenu({ selectionOf, breadcrumb, locate, remove }: Options) {
  const windowControl = useInjectWindowControl()
  const userStore = useUserStore()

  async function download(file: CloudDiskFileItem): Promise<void> {
    try {
      await downloadCloudDiskFile(file, windowControl, breadcrumb())
    } catch (error) {
      console.error('File not downloaded:', error)
      messageError(hookTranslate('plugins.cloudDisk.fileList.messages.downloadFailed'))
    }
  }

  async function openDirectory(file: CloudDiskFileItem): Promise<void> {
    const { fullFilePath } = await getCloudDiskFileDownloadInfo(file, breadcrumb())
    windowControl.openDirectory(file.fileUrl, fullFilePath)
  }

  return {
    showFileMenu(file: CloudDiskFileItem, event: MouseEvent): void {
      const isOwn = file.ownerId === userStore.user?.id
      const entries: ContextMenuEntry[] = []
      const add = (key: string, onClick: () => unknown): unknown => entries.push({ label: hookTranslate(key), onClick })

      if (isOwn || file.diskType === CloudDiskType.TEAM) add('common.menu.share', () => forwardFiles(selectionOf(file)))
      if (isOwn) add('common.menu.delete', () => remove(file))
      add('common.menu.download', () => download(file))
      if (!windowControl.isWeb) add('common.menu.openDirectory', () => openDirectory(file))
      else if (locate) add('plugins.cloudDisk.fileList.openInCloud', () => locate(file))
      add('common.menu.properties', () => showProperties({ item: file }))
      showContextMenu(event, entries)
    },
  }
}
