import { CloudDiskType } from '../../ui/plugins/cloud-disk/types'
import type { Disk, DiskFolder } from './disks'

function allows({ admins }: Disk, { ownerId, ...folder }: DiskFolder, userId: string, right: 'read' | 'write') {
  if ([ownerId, admins.masterId, ...admins.adminUserIds].includes(userId)) return true
  return folder[`${right}All`] !== false || !!folder[`${right}UserIds`]?.includes(userId)
}

/** Whether the user may see what lies in a folder: on a team disk all folders on the way have a say. */
export const mayRead = (disk: Disk, userId: string, folderId = '') =>
  disk.diskType === CloudDiskType.PERSONAL ||
  disk.pathTo(folderId).every((folder) => allows(disk, folder, userId, 'read') || allows(disk, folder, userId, 'write'))

/** Whether the user may put something into a folder, or take it out. */
export function mayWrite(disk: Disk, userId: string, folderId = '') {
  const folder = disk.folders.get(folderId)
  if (disk.diskType === CloudDiskType.PERSONAL || !folder) return true
  return mayRead(disk, userId, folderId) && allows(disk, folder, userId, 'write')
}

/** Whether the user may decide who else has these rights. */
export const mayGrant = ({ admins }: Disk, userId: string, { ownerId }: DiskFolder) =>
  [ownerId, admins.masterId, ...admins.adminUserIds].includes(userId)
