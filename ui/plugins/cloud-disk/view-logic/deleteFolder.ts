/*
 * Deletes a folder in three steps that depend on each other: the server confirms that it is empty,
 * the user agrees, and the server deletes it. Each way out but the last returns false, and errors
 * are shown here instead of reaching the caller.
 */
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import type { CloudDiskFolderItem, CloudDiskType } from '../types'
import { resolveCloudDiskErrorMessage } from '../utils/resolveCloudDiskErrorMessage'

const textKey = (key: string): string => `plugins.cloudDisk.folderGrid.${key}`

/** Asks, then deletes an empty folder; returns whether it was deleted. */
export async function deleteFolder({ id, folderName }: CloudDiskFolderItem, diskType: CloudDiskType): Promise<boolean> {
  // Only for display: control characters in a name could make it read as another one. The requests
  // use the ID.
  const values = { name: stripBidiOverrides(folderName) }
  try {
    if (!(await CloudDiskApi.checkFolderIsEmpty(id))) {
      messageWarning(hookTranslate(textKey('warnings.folderNotEmpty'), values))
      return false
    }
    const isConfirmed = await askToConfirm({
      text: hookTranslate(textKey('confirm.deleteMessage'), values),
      title: hookTranslate('common.dialog.deleteTitle'),
      confirmText: hookTranslate('common.actions.delete'),
    })
    if (!isConfirmed) return false
    // A refusal without an exception is turned into one, so that it is logged and shown in the
    // same way as a failed request.
    if (!(await CloudDiskApi.deleteFolder(diskType, id)))
      throw new CloudDiskApiError(hookTranslate(textKey('messages.deleteFailed')))
    messageSuccess(hookTranslate(textKey('messages.deleteSuccess')))
    return true
  } catch (error) {
    console.error('Folder not deleted:', error)
    messageError(resolveCloudDiskErrorMessage(error, hookTranslate, textKey('messages.deleteFailed')))
    return false
  }
}
