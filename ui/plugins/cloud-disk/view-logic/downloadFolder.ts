/*
 * Walks through a folder tree, requests each file and sums up the result in one notice. Failures
 * come from two sides: files that could not be requested are collected here, and those that the
 * desktop host reports later come from `followDownloads`. Both are joined once the walk is over.
 */
import { h } from 'vue'
import { signInSignal, whileSignedIn } from '@/api/session'
import { messageError, messageInfo, messageSuccess, toast } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { stripBidiOverrides } from '@/utils/readingOrder'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskFileItem, CloudDiskFolderItem, CloudDiskType } from '../types'
import { downloadCloudDiskFile, toFolderInfos } from './downloadCloudDiskFile'
import { followDownloads } from './followDownloads'

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.folderGrid.messages.${key}`, values)

/** Names the files that failed until the user closes the notice or signs out. */
function warnOfFailures(summary: string, names: readonly string[], signIn: AbortSignal): void {
  const list = h(
    'ul',
    { class: 'small', style: { maxHeight: '16rem', overflow: 'auto' } },
    names.map((name) => h('li', name)),
  )
  const notice = toast('warning', h('div', [summary, list]), { duration: 0, showClose: true })
  // The list shows file names of this user, which must not stay on screen for the next one.
  signIn.addEventListener('abort', notice.close)
}

/**
 * Downloads a folder with all files and subfolders, and reports the result when the last file is stored. A browser
 * doesn't report its downloads: there the files count as soon as they are handed over.
 */
export async function downloadFolder(
  folder: CloudDiskFolderItem,
  diskType: CloudDiskType,
  windowControl: IWindowControl,
): Promise<void> {
  const signIn = signInSignal()
  // Listening starts before the first request, so that no report of the host is missed.
  const downloads = followDownloads(signIn)
  // Files whose request threw. They are never added to `downloads`, so no file is counted twice as
  // failed.
  const rejected: string[] = []
  let count = 0

  async function download(file: CloudDiskFileItem, path: string): Promise<void> {
    const { fileUrl } = file
    const name = `${path}/${stripBidiOverrides(file.fileName)}`
    // Counted before the attempt, since failures are subtracted later: 3 files with 2 failures
    // give 1 success.
    count += 1
    try {
      if (!fileUrl) throw new Error('No address')
      if (windowControl.isWeb) await downloadCloudDiskFile(file, windowControl)
      else {
        windowControl.saveFileToLocal(fileUrl, name, '', folder.id)
        downloads.add(fileUrl, name)
      }
    } catch (error) {
      console.error('File of a folder not downloaded:', error)
      // A failed file doesn't stop the others. A folder that can't be read does, because its error
      // is not caught during the walk.
      rejected.push(name)
    }
  }

  async function downloadFolderRecursive(folderId: string, path: string): Promise<void> {
    for (const file of await CloudDiskApi.getFiles(diskType, { folderId })) await download(file, path)
    for (const { id, folderName } of await CloudDiskApi.getFolders(diskType, folderId)) {
      const subfolderPath = `${path}/${stripBidiOverrides(folderName)}`
      // Announced before its content is read, so that an empty subfolder is passed to the host
      // too.
      if (!windowControl.isWeb) windowControl.createFolderIndexes([{ id, path: subfolderPath }])
      await downloadFolderRecursive(id, subfolderPath)
    }
  }

  const name = stripBidiOverrides(folder.folderName)
  if (windowControl.isWeb) messageInfo(text('webDownloadStart'))
  try {
    const folderPath = await CloudDiskApi.getFolderFullPath(folder.id)
    const folderInfos = toFolderInfos(folderPath.map(({ id, folderName }) => ({ id, name: folderName })))
    if (!windowControl.isWeb) windowControl.createFolderIndexes(folderInfos)
    await downloadFolderRecursive(folder.id, folderInfos.at(-1)?.path ?? name)
    // Wait only after the walk: `end()` resolves as soon as nothing is pending, which may also be
    // the case between two files. In a browser nothing is ever added, so it resolves at once.
    const failed = [...rejected, ...(await whileSignedIn(downloads.end()))]
    const values = { name, count, success: count - failed.length, failed: failed.length }
    if (failed.length) warnOfFailures(text('downloadPartial', values), failed, signIn)
    else messageSuccess(text('downloadSuccess', values))
  } catch (error) {
    console.error('Folder not downloaded:', error)
    messageError(text('downloadFailed'))
  } finally {
    // Also removes the listener if the walk broke off and `end()` was never called.
    downloads.stop()
  }
}
