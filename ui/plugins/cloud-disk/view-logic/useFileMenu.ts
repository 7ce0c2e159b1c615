import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import type { CloudDiskBreadcrumbItem, CloudDiskFileItem } from '../types'
import { downloadCloudDiskFile, getCloudDiskFileDownloadInfo } from './downloadCloudDiskFile'

interface Options {
  /** The trail to the files that are listed. */
  breadcrumb: () => readonly CloudDiskBreadcrumbItem[]
  /** Shows a file where it lies on the disk. */
  locate: (file: CloudDiskFileItem) => void
  remove: (file: CloudDiskFileItem) => void
}

/** What can be done with a file of the disk. */
export function useFileMenu({ breadcrumb, locate, remove }: Options) {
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
      showContextMenu(event, [
        ...(isOwn ? [{ label: hookTranslate('common.menu.delete'), onClick: () => remove(file) }] : []),
        { label: hookTranslate('common.menu.download'), onClick: () => download(file) },
        windowControl.isWeb
          ? { label: hookTranslate('plugins.cloudDisk.fileList.openInCloud'), onClick: () => locate(file) }
          : { label: hookTranslate('common.menu.openDirectory'), onClick: () => openDirectory(file) },
      ])
    },
  }
}
