import { FetchRequest } from '@/api/FetchRequest'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { path } from '@/utils/path'
import { copyTextToClipboard } from '@/view-logic/menu/clipboard'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import type { CloudDiskFolderItem } from '../types'
import { resolveCloudDiskErrorMessage } from '../utils/resolveCloudDiskErrorMessage'

const SHARE_LINK_EXPIRE_MS = 7 * 24 * 60 * 60 * 1000

const textKey = (key: string): string => `plugins.cloudDisk.folderGrid.messages.${key}`

/** The page of the server that shows the folder to anybody who has the key. */
export const buildShareFolderLink = (shareKey: string, { id, folderName }: CloudDiskFolderItem): string =>
  `${FetchRequest.getHost().replace(/\/$/, '')}/#/plugins/cloud-disk/views/ShareFolder` +
  path`?shareKey=${shareKey}&folderId=${id}&folderName=${folderName}`

/** Opens the folder for a week to whoever has the link, and copies that. */
export async function copyShareFolderLink(folder: CloudDiskFolderItem): Promise<void> {
  try {
    const expireTime = Date.now() + SHARE_LINK_EXPIRE_MS
    const shareKey = await CloudDiskApi.createFolderShare(folder.id, { targetUserIds: [], expireTime })
    await copyTextToClipboard(buildShareFolderLink(shareKey, folder)).catch((error: unknown) => {
      // Nothing that the user would understand.
      console.error('Link not copied:', error)
      throw new CloudDiskApiError(hookTranslate(textKey('shareLinkFailed')))
    })
    messageSuccess(hookTranslate(textKey('shareLinkCopied')))
  } catch (error) {
    console.error('Folder not shared by link:', error)
    messageError(resolveCloudDiskErrorMessage(error, hookTranslate, textKey('shareLinkFailed')))
  }
}
