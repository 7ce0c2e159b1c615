/*
 * Lists, restores and finally discards what was deleted from a disk. The bin belongs to the disk
 * that the caller and the path select, and the calls that empty it or take entries out answer with
 * the number of entries removed.
 */
import type { CloudDiskRecycleBatch, CloudDiskRecycleEntry } from '../../../ui/plugins/cloud-disk/types'
import type { Practice } from '../practice'
import { on } from '../router'
import { type Deleted, homeOf } from '../state/Disk'
import { findPerson } from '../state/organisation'
import { CLOUD_DISK } from './cloudDisk'

/**
 * Files and folders are handled as one list of ids, and a body may leave out either of the two.
 */
const idsOf = (body: unknown) => {
  const { fileIds = [], folderIds = [] } = body as CloudDiskRecycleBatch
  return [...fileIds, ...folderIds]
}

export const cloudDiskBin = ({ disks, organisation }: Practice) => {
  const recordOf = ({ entry, folderPath, by, at }: Deleted): CloudDiskRecycleEntry => {
    const { id } = entry
    const shared = { id, folderPath, deleteUserName: findPerson(organisation, by).user.name, deleteTime: at }
    // An entry with a fileName is a file, and anything else is treated as a folder.
    return 'fileName' in entry
      ? { ...shared, entryType: 'FILE', name: entry.fileName, fileSize: entry.fileSize, folderId: homeOf(entry) }
      : { ...shared, entryType: 'FOLDER', name: entry.folderName, parentId: homeOf(entry) }
  }

  return [
    on(`GET ${CLOUD_DISK}/:disk/recycle`, ({ me, params, query }) => {
      const { bin } = disks.of(me, params.disk)
      // Pages count from 0: page 2 of size 20 covers entries 40 to 59. A missing page reads as 0,
      // a missing or zero size as 20.
      const [number, size] = [Number(query.get('page')), Number(query.get('size')) || 20]
      const page = bin.slice(number * size, (number + 1) * size)
      return { content: page.map(recordOf), number, size, totalElements: bin.length }
    }),
    on(`POST ${CLOUD_DISK}/:disk/recycle/restore`, ({ me, params, body }) =>
      disks.of(me, params.disk).restore(idsOf(body)),
    ),
    on(
      `DELETE ${CLOUD_DISK}/:disk/recycle/permanent`,
      ({ me, params, body }) => disks.of(me, params.disk).takeOut(idsOf(body)).length,
    ),
    on(`DELETE ${CLOUD_DISK}/:disk/recycle/empty`, ({ me, params }) => disks.of(me, params.disk).bin.splice(0).length),
  ]
}
