import type { CloudDiskShareContent } from '../../../ui/plugins/cloud-disk/types'
import { B } from '../disks'
import { newId } from '../organisation'
import type { Practice } from '../practice'
import { on } from '../router'
import { Refusal } from '../texts'

export const cloudDiskSharing = ({ disks }: Practice) => [
  on(`POST ${B}/folder/:id/share`, ({ me, params, body }) => {
    const disk = disks.holding(me, params.id)
    const { expireTime, allowEdit } = body as { expireTime: number; allowEdit: boolean }
    const key = `share-${newId()}`
    disks.shares.set(key, { disk, folderId: params.id, expireTime, allowEdit })
    return key
  }),
  on(`GET ${B}/share/:key`, ({ params, query }): CloudDiskShareContent => {
    const share = disks.shares.get(params.key)
    if (!share || share.expireTime < Date.now()) return { valid: false }
    const { disk, expireTime, allowEdit } = share
    const folderId = query.get('folderId') ?? share.folderId
    const path = disk.pathTo(folderId)
    if (!path.some(({ id }) => id === share.folderId)) throw new Refusal('FORBIDDEN')
    const [folders, files] = [disk.foldersIn(folderId), disk.filesIn(folderId)]
    return { valid: true, folders, files, allowEdit, expireTime, currentFolderName: path.at(-1)?.folderName }
  }),

  on(`PUT ${B}/team/folder/:id/permission`, ({ me, params, body }) => {
    const folder = disks.of(me, 'team').folders.get(params.id)
    if (!folder) throw new Refusal('NOT_FOUND')
    return Object.assign(folder, body)
  }),
  on(`GET ${B}/team/admins`, ({ me }) => disks.of(me, 'team').admins),
  on(`PUT ${B}/team/admins`, ({ me, body }) => {
    const { admins } = disks.of(me, 'team')
    if (admins.masterId !== me.user.id) throw new Refusal('FORBIDDEN')
    admins.adminUserIds = (body as typeof admins).adminUserIds
  }),
]
