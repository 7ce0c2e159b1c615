/*
 * Shares folders by key and manages who may use or administer the team disk. Sharing stores a
 * record in disks.shares and returns its key, with which the folder can later be opened until it
 * expires or the folder is gone.
 */
import type { CloudDiskPermissionForm, CloudDiskShareContent } from '../../../ui/plugins/cloud-disk/types'
import type { Practice } from '../practice'
import { on } from '../router'
import { newId } from '../state/organisation'
import { Refusal } from '../texts'
import { CLOUD_DISK } from './cloudDisk'

interface ShareBody {
  targetUserIds: string[]
  /**
   * Milliseconds since the epoch, as it is compared with Date.now().
   */
  expireTime: number
  allowEdit: boolean
}

export const cloudDiskSharing = ({ disks }: Practice) => [
  on(`POST ${CLOUD_DISK}/folder/:id/share`, ({ me, params, body }) => {
    const { disk } = disks.look(me, params.id, '')
    // The disk through which the caller sees the folder must be the very disk that holds it for
    // them, or sharing is refused.
    if (disk !== disks.holding(me, params.id)) throw new Refusal('FORBIDDEN')
    const { targetUserIds, expireTime, allowEdit } = body as ShareBody
    const key = `share-${newId()}`
    disks.shares.set(key, { disk, folderId: params.id, by: me.user.id, targetUserIds, expireTime, allowEdit })
    return key
  }),
  // The key is enough, so that a forwarded card works too.
  on(`GET ${CLOUD_DISK}/share/:key`, ({ params, query }): CloudDiskShareContent => {
    const share = disks.shares.get(params.key)
    // An unknown key, a removed folder and an expired share all get the same answer instead of a
    // Refusal.
    if (!share?.disk.folders.has(share.folderId) || share.expireTime < Date.now()) return { valid: false }
    // Without a folderId the visitor starts at the shared folder itself.
    const { folders, files, path } = disks.lookThrough(share, query.get('folderId') ?? share.folderId)
    const { allowEdit, expireTime } = share
    return { valid: true, folders, files, allowEdit, expireTime, currentFolderName: path.at(-1)?.folderName }
  }),

  on(`PUT ${CLOUD_DISK}/team/folder/:id/permission`, ({ me, params, body }) => {
    const disk = disks.of(me, 'team')
    const folder = disk.folders.get(params.id)
    if (!folder) throw new Refusal('NOT_FOUND')
    if (!disk.mayGrant(me.user.id, folder)) throw new Refusal('FORBIDDEN')
    const { readAll, readUserIds, writeAll, writeUserIds } = body as Partial<CloudDiskPermissionForm>
    // The four permission fields are replaced together, so one left out of the body loses its
    // former value.
    return disk.put({ ...folder, readAll, readUserIds, writeAll, writeUserIds })
  }),
  on(`GET ${CLOUD_DISK}/team/admins`, ({ me }) => disks.of(me, 'team').admins),
  on(`PUT ${CLOUD_DISK}/team/admins`, ({ me, body }) => {
    const { admins } = disks.of(me, 'team')
    if (admins.masterId !== me.user.id) throw new Refusal('FORBIDDEN')
    // This changes the object held by the disk. Only adminUserIds is taken from the body, so
    // masterId stays as it is.
    admins.adminUserIds = (body as typeof admins).adminUserIds
  }),
]
