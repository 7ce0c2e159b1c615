import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import type { CloudDiskBreadcrumbItem, CloudDiskFileItem } from '../types'
import { downloadCloudDiskFile, getCloudDiskFileDownloadInfo } from './downloadCloudDiskFile'

interface Options {
  /** The trail to the files that are listed. */
  breadcrumb: () => readonly CloudDiskBreadcrumbItem[]
  /** Shows a file where it lies on the disk. */
  locate: (file: CloudDiskFileItem) => void
}

/** What can be done with a file of the disk. */
export function useFileMenu({ breadcrumb, locate }: Options) {
  const windowControl = useInjectWindowControl()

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
      showContextMenu(event, [
        { label: hookTranslate('common.menu.download'), onClick: () => download(file) },
        windowControl.isWeb
          ? { label: hookTranslate('plugins.cloudDisk.fileList.openInCloud'), onClick: () => locate(file) }
          : { label: hookTranslate('common.menu.openDirectory'), onClick: () => openDirectory(file) },
      ])
    },
  }
}
