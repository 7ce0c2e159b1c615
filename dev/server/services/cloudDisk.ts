/*
 * Answers the calls for browsing, searching, filling and clearing the cloud disks. Handlers
 * resolve a disk for the caller, either by the kind in the path or by the id of a file or folder
 * on it, and then read or change that disk. Rights are checked against the folder concerned before
 * anything is written, and a Refusal ends the call. Both file listings pass through the same sort,
 * so they obey the same query parameters.
 */
import type { CloudDiskFileItem } from '../../../ui/plugins/cloud-disk/types'
import { formatFileSize } from '../../../ui/utils/formatFileSize'
import type { Practice } from '../practice'
import { on } from '../router'
import { Refusal } from '../texts'
import { readFile } from './uploads'

export const CLOUD_DISK = '/tiq/plugin/cloudDisk'

/**
 * Compares names by Chinese collation when sortBy is name, and createTime as a number otherwise.
 * The array passed in is itself reordered and returned.
 */
function sort(files: CloudDiskFileItem[], query: URLSearchParams) {
  const byName = query.get('sortBy') === 'name'
  const rising = files.sort((one, other) =>
    byName ? one.fileName.localeCompare(other.fileName, 'zh-CN') : Number(one.createTime) - Number(other.createTime),
  )
  // Anything but asc means descending, so a call without sortDir gets the newest file first.
  return query.get('sortDir') === 'asc' ? rising : rising.reverse()
}

export const cloudDisk = ({ disks }: Practice) => [
  on(`GET ${CLOUD_DISK}/config`, () => disks.config),

  on(`GET ${CLOUD_DISK}/:disk/files`, ({ me, params, query }) =>
    sort(disks.look(me, query.get('folderId') ?? '', params.disk).files, query),
  ),
  on(`GET ${CLOUD_DISK}/:disk/search`, ({ me, params, query }) => {
    const word = query.get('keyword')?.toLowerCase() ?? ''
    // A missing keyword has become an empty word by now, so it is refused here like a single
    // character.
    if (word.length < 2) throw new Refusal('PARAM_INVALID')
    const disk = disks.of(me, params.disk)
    // The search spans the whole disk, so the right to read is tested for the folder of each file
    // whose name matches.
    const found = [...disk.files.values()].filter(
      ({ fileName, folderId }) => fileName.toLowerCase().includes(word) && disk.mayRead(me.user.id, folderId),
    )
    return sort(found, query)
  }),
  on(
    `GET ${CLOUD_DISK}/:disk/folders`,
    ({ me, params, query }) => disks.look(me, query.get('parentId') ?? '', params.disk).folders,
  ),
  on(`GET ${CLOUD_DISK}/:disk/usage`, ({ me, params }) => {
    const { files, diskType } = disks.of(me, params.disk)
    const used = [...files.values()].reduce((sum, { fileSize }) => sum + fileSize, 0)
    // The limit is configured in GiB and turned into bytes: 10 gives 10,737,418,240, of which 5
    // GiB used makes 50 percent. A limit that is missing or 0 counts as 1024 GiB.
    const total = (disks.config[`${diskType}StorageLimit`] || 1024) * 1024 * 1024
    return {
      usagePercentage: (used / total) * 100,
      usedSpaceFormatted: formatFileSize(used),
      totalSpaceFormatted: formatFileSize(total),
    }
  }),

  on(`GET ${CLOUD_DISK}/folder/:id/fullPath`, ({ me, params }) => disks.look(me, params.id, '').path),
  on(`GET ${CLOUD_DISK}/folder/:id/isEmpty`, ({ me, params }) => disks.holding(me, params.id).isEmpty(params.id)),
  on(`GET ${CLOUD_DISK}/folder/entryExists`, ({ me, query }) =>
    disks
      .of(me, query.get('teamDisk') ? 'team' : 'personal')
      .has(query.get('fileName') ?? '', query.get('folderId') ?? ''),
  ),

  on(`POST ${CLOUD_DISK}/:disk/upload`, async (call) => {
    const { fileName, body, form } = await readFile(call)
    const disk = disks.of(call.me, call.params.disk)
    const folderId = String(form.get('folderId') ?? '')
    if (!disk.mayWrite(call.me.user.id, folderId)) throw new Refusal('FORBIDDEN')
    // An upload replaces a file of exactly the same name in the same folder. This has to run
    // before addFile, or the loop would delete the new file as well.
    for (const old of disk.filesIn(folderId)) if (old.fileName === fileName) disk.files.delete(old.id)
    return disk.addFile(call.me.user.id, fileName, folderId, body)
  }),
  on(`POST ${CLOUD_DISK}/:disk/folder`, ({ me, params, body }) => {
    const { folderName, parentId } = body as { folderName: string; parentId: string }
    const disk = disks.of(me, params.disk)
    if (!folderName?.trim()) throw new Refusal('PARAM_INVALID')
    if (!disk.mayWrite(me.user.id, parentId)) throw new Refusal('FORBIDDEN')
    // Unlike an upload, a new folder never replaces an entry. The check follows the one for
    // rights, so a user who may not write here does not learn which names exist.
    if (disk.has(folderName, parentId)) throw new Refusal('ENTRY_EXISTS')
    return disk.addFolder(me.user.id, folderName, parentId)
  }),

  on(`DELETE ${CLOUD_DISK}/:disk/folder/:id`, ({ me, params }) => {
    const disk = disks.of(me, params.disk)
    if (!disk.isEmpty(params.id)) throw new Refusal('FOLDER_NOT_EMPTY')
    return disk.remove(params.id, me.user.id)
  }),
  on(`DELETE ${CLOUD_DISK}/file/:id`, ({ me, params }) => disks.holding(me, params.id).remove(params.id, me.user.id)),
  on(`DELETE ${CLOUD_DISK}/files`, ({ me, body }) => {
    const { fileIds } = body as { fileIds: string[] }
    // The filter is used for its effect: it removes the files one by one, looking up the disk for
    // each id, and the answer counts the removals that returned something truthy.
    return fileIds.filter((id) => disks.holding(me, id).remove(id, me.user.id)).length
  }),
]
