import type { CloudDiskRecycleBatch, CloudDiskRecycleEntry } from '../../../ui/plugins/cloud-disk/types'
import { B, type Deleted, type Disk } from '../disks'
import { findPerson } from '../organisation'
import type { Practice } from '../practice'
import { on } from '../router'

/** Takes the entries of a batch out of the bin. */
function take({ bin }: Disk, body: unknown): Deleted[] {
  const { fileIds = [], folderIds = [] } = body as CloudDiskRecycleBatch
  const taken = bin.filter(({ entry }) => [...fileIds, ...folderIds].includes(entry.id))
  for (const one of taken) bin.splice(bin.indexOf(one), 1)
  return taken
}

export const cloudDiskBin = ({ disks, organisation }: Practice) => {
  const recordOf = (disk: Disk, { entry, by, at }: Deleted): CloudDiskRecycleEntry => {
    const home = 'fileName' in entry ? (entry.folderId ?? '') : entry.parentId
    const shared = {
      id: entry.id,
      folderPath: disk
        .pathTo(home)
        .map(({ folderName }) => folderName)
        .join('/'),
      deleteUserName: findPerson(organisation, by).user.name,
      deleteTime: at,
    }
    return 'fileName' in entry
      ? { ...shared, entryType: 'FILE', name: entry.fileName, fileSize: entry.fileSize, folderId: home }
      : { ...shared, entryType: 'FOLDER', name: entry.folderName, parentId: home }
  }

  return [
    on(`GET ${B}/:disk/recycle`, ({ me, params, query }) => {
      const disk = disks.of(me, params.disk)
      const [number, size] = [Number(query.get('page')), Number(query.get('size')) || 20]
      const page = disk.bin.slice(number * size, (number + 1) * size)
      return { content: page.map((one) => recordOf(disk, one)), number, size, totalElements: disk.bin.length }
    }),
    on(`POST ${B}/:disk/recycle/restore`, ({ me, params, body }) => {
      const disk = disks.of(me, params.disk)
      const back = take(disk, body)
      for (const { entry } of back) disk.put(entry)
      return back.length
    }),
    on(`DELETE ${B}/:disk/recycle/permanent`, ({ me, params, body }) => take(disks.of(me, params.disk), body).length),
    on(`DELETE ${B}/:disk/recycle/empty`, ({ me, params }) => disks.of(me, params.disk).bin.splice(0).length),
  ]
}
