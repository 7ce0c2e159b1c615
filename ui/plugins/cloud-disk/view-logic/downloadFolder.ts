import { signInSignal } from '@/api/session'
import { messageError, messageInfo, messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { abortable } from '@/utils/async'
import { stripBidiOverrides } from '@/utils/readingOrder'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskFileItem, CloudDiskFolderItem, CloudDiskType } from '../types'
import { downloadCloudDiskFile, toFolderInfos } from './downloadCloudDiskFile'

const say = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.folderGrid.messages.${key}`, values)

/** Downloads a folder with all that is in it, file by file, into the same folders of the user's own files. */
export async function downloadFolder(
  folder: CloudDiskFolderItem,
  diskType: CloudDiskType,
  windowControl: IWindowControl,
): Promise<void> {
  const signIn = signInSignal()
  const downloadStats = { downloadedFiles: 0, errors: 0 }

  async function handOver(file: CloudDiskFileItem, path: string): Promise<void> {
    try {
      if (windowControl.isWeb) await downloadCloudDiskFile(file, windowControl)
      else windowControl.saveFileToLocal(file.fileUrl, `${path}/${stripBidiOverrides(file.fileName)}`, '')
      downloadStats.downloadedFiles += 1
    } catch (error) {
      console.error('File of a folder not downloaded:', error)
      downloadStats.errors += 1
    }
  }

  async function downloadFolderRecursive(folderId: string, path: string): Promise<void> {
    for (const file of await abortable(CloudDiskApi.getFiles(diskType, { folderId }), signIn))
      await handOver(file, path)
    for (const { id, folderName } of await abortable(CloudDiskApi.getFolders(diskType, folderId), signIn)) {
      const below = `${path}/${stripBidiOverrides(folderName)}`
      if (!windowControl.isWeb) windowControl.createFolderIndexes([{ id, path: below }])
      await downloadFolderRecursive(id, below)
    }
  }

  const name = stripBidiOverrides(folder.folderName)
  if (windowControl.isWeb) messageInfo(say('webDownloadStart'))
  try {
    const way = await abortable(CloudDiskApi.getFolderFullPath(folder.id), signIn)
    const folderInfos = toFolderInfos(way.map(({ id, folderName }) => ({ id, name: folderName })))
    if (!windowControl.isWeb) windowControl.createFolderIndexes(folderInfos)
    await downloadFolderRecursive(folder.id, folderInfos.at(-1)?.path ?? name)
    const { downloadedFiles, errors } = downloadStats
    if (errors) messageWarning(say('downloadPartial', { name, success: downloadedFiles, failed: errors }))
    else messageSuccess(say('downloadSuccess', { name, count: downloadedFiles }))
  } catch (error) {
    if (signIn.aborted) return
    console.error('Folder not downloaded:', error)
    messageError(say('downloadFailed'))
  }
}
