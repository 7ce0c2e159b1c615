/*
 * Sends a folder to chats as a card that links to it for 24 hours. The user picks the chats first;
 * then the share is created on the server while the files are counted, and the card with the
 * resulting key goes to those same chats. A failure after the choice ends in one catch, which logs
 * it and shows a toast.
 */
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { serverTime } from '@/utils/serverClock'
import { forwardMessages } from '@/view-logic/chat/forward/forwardMessages'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { type CloudDiskFolderItem, CloudDiskMessageType, type CloudDiskType } from '../types'
import { CloudDiskMessageUtils } from '../utils/CloudDiskMessageUtils'
import { openUserChooseForForward, type Target } from './openUserChooseForForward'

export const SHARE_EXPIRE_DURATION = 24 * 60 * 60 * 1000

const textKey = (key: string): string => `plugins.cloudDisk.folderGrid.${key}`

/**
 * Gives 0 instead of rejecting, so a failed count cannot make the Promise.all in shareFolder
 * reject and stop the share.
 */
async function countFiles(folderId: string, diskType: CloudDiskType): Promise<number> {
  try {
    return (await CloudDiskApi.getFiles(diskType, { folderId })).length
  } catch (error) {
    console.warn('Files of a folder not counted:', error)
    return 0
  }
}

/** Lets the chats open the folder for a day and sends them a card that links to it. */
async function shareFolder(folder: CloudDiskFolderItem, diskType: CloudDiskType, targets: Target[]): Promise<void> {
  const { id, folderName: name, createTime } = folder
  const { user } = useUserStore()
  // Computed once, so that the share on the server and the card state the same end.
  const expireTime = serverTime() + SHARE_EXPIRE_DURATION
  const targetUserIds = targets.map((target) => target.id)
  const [fileCount, shareKey] = await Promise.all([
    countFiles(id, diskType),
    CloudDiskApi.createFolderShare(id, { targetUserIds, expireTime }),
  ])
  // An empty user name or a create time of 0 also takes its fallback, because || replaces them
  // where ?? would not.
  const record = CloudDiskMessageUtils.createFolderMessage({
    id,
    name,
    creatorId: user?.id ?? '',
    creatorName: user?.name || hookTranslate('plugins.cloudDisk.folderMessage.values.unknown'),
    createTime: createTime || Date.now(),
    fileCount,
    diskType,
    shareKey,
    allowEdit: false,
    expireTime,
  })
  const content = hookTranslate(textKey('shareMessage'), { name })
  const card = { messageType: CloudDiskMessageType.FOLDER, content, extend: { ...record } }
  await forwardMessages([card], targets, (count) =>
    messageSuccess(hookTranslate(textKey('messages.shareSuccess'), { count })),
  )
}

export const forwardFolder = (folder: CloudDiskFolderItem, diskType: CloudDiskType): unknown =>
  openUserChooseForForward(async (targets) => {
    try {
      // Without this await a rejection would escape the catch.
      await shareFolder(folder, diskType, targets)
    } catch (error) {
      console.error('Folder not shared:', error)
      messageError(hookTranslate(textKey('messages.shareCreateFailed')))
    }
  })
