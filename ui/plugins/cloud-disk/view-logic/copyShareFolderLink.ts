/*
 * Creates a share of a folder on the server and puts the link to it on the clipboard. The link can
 * only be built once the server has answered with the share key, so the key travels as a promise
 * from the request to the clipboard.
 */
import { FetchRequest } from '@/api/FetchRequest'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { path } from '@/utils/path'
import { serverTime } from '@/utils/serverClock'
import { copyTextToClipboard } from '@/view-logic/menu/clipboard'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskFolderItem } from '../types'
import { resolveCloudDiskErrorMessage } from '../utils/resolveCloudDiskErrorMessage'

const SHARE_LINK_EXPIRE_MS = 7 * 24 * 60 * 60 * 1000

const textKey = (key: string): string => `plugins.cloudDisk.folderGrid.messages.${key}`

/** The address of the server's page that shows a shared folder. */
export const buildShareFolderLink = (shareKey: string, { id, folderName }: CloudDiskFolderItem): string =>
  `${FetchRequest.getHost().replace(/\/$/, '')}/#/plugins/cloud-disk/views/ShareFolder` +
  path`?shareKey=${shareKey}&folderId=${id}&folderName=${folderName}`

/** Copies a link that lets anyone open the folder for a week. */
export async function copyShareFolderLink(folder: CloudDiskFolderItem): Promise<void> {
  const expireTime = serverTime() + SHARE_LINK_EXPIRE_MS
  try {
    // Not awaited here: browsers may refuse to write to the clipboard once too much time has
    // passed since the click. The copying starts at once and gets the link as a promise, which
    // rejects if the request fails.
    const shareKey = CloudDiskApi.createFolderShare(folder.id, { targetUserIds: [], expireTime })
    await copyTextToClipboard(shareKey.then((key) => buildShareFolderLink(key, folder)))
    messageSuccess(hookTranslate(textKey('shareLinkCopied')))
  } catch (error) {
    console.error('Folder not shared by link:', error)
    messageError(resolveCloudDiskErrorMessage(error, hookTranslate, textKey('shareLinkFailed')))
  }
}
