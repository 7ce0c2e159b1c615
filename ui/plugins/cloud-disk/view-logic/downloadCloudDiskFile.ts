import { stripBidiOverrides } from '@/utils/readingOrder'
import { downloadManager } from '@/view-logic/platform/DownloadManager'
import type { FolderInfo, IWindowControl } from '@/view-logic/platform/windowControl'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskBreadcrumbItem, CloudDiskFileItem } from '../types'

interface DownloadInfo {
  /** The path below the download folder, with the same folders as on the disk. */
  fullFilePath: string
  folderInfos: FolderInfo[]
}

/** The local paths of a folder and its parents. */
export const toFolderInfos = (path: readonly CloudDiskBreadcrumbItem[]): FolderInfo[] =>
  path.map(({ id }, step) => ({
    id,
    path: path
      .slice(0, step + 1)
      .map(({ name }) => stripBidiOverrides(name))
      .join('/'),
  }))

/** The path of a folder. If the request fails, the breadcrumb replaces it. */
async function loadFolderPath(
  folderId: string,
  breadcrumb: readonly CloudDiskBreadcrumbItem[],
): Promise<readonly CloudDiskBreadcrumbItem[]> {
  try {
    const folders = await CloudDiskApi.getFolderFullPath(folderId)
    return folders.map(({ id, folderName }) => ({ id, name: folderName }))
  } catch (error) {
    console.warn('Folder path not loaded:', error)
    return breadcrumb
  }
}

export async function getCloudDiskFileDownloadInfo(
  { folderId, fileName }: CloudDiskFileItem,
  breadcrumb: readonly CloudDiskBreadcrumbItem[] = [],
): Promise<DownloadInfo> {
  const folderInfos = folderId ? toFolderInfos(await loadFolderPath(folderId, breadcrumb)) : []
  const folder = folderInfos.at(-1)?.path
  const name = stripBidiOverrides(fileName)
  return { fullFilePath: folder ? `${folder}/${name}` : name, folderInfos }
}

/** Throws only if the download can't be requested; the host reports how it went. */
export async function downloadCloudDiskFile(
  file: CloudDiskFileItem,
  windowControl: IWindowControl,
  breadcrumb?: readonly CloudDiskBreadcrumbItem[],
): Promise<void> {
  const { fileUrl, fileName } = file
  if (!fileUrl || !fileName) return
  const { fullFilePath, folderInfos } = windowControl.isWeb
    ? { fullFilePath: fileName, folderInfos: [] }
    : await getCloudDiskFileDownloadInfo(file, breadcrumb)
  if (!downloadManager.startDownload(fileUrl, fullFilePath)) return
  try {
    if (windowControl.isWeb) windowControl.saveFileToLocal(fileUrl, fullFilePath, '')
    else windowControl.saveCloudFileToLocal?.(fileUrl, fullFilePath, '', folderInfos)
  } catch (error) {
    downloadManager.cancelDownload(fileUrl, fullFilePath)
    throw error
  }
}
