import { extname } from 'node:path'
import {
  type CloudDiskConfig,
  type CloudDiskFileItem,
  type CloudDiskFolderItem,
  CloudDiskType,
} from '../../ui/plugins/cloud-disk/types'
import { mayRead, mayWrite } from './diskRights'
import { newId, type Organisation, type Person } from './organisation'
import { furnish } from './seed/disks'
import type { Files } from './services/uploads'
import { Refusal } from './texts'

/** Where the calls of the disks begin. */
export const B = '/tiq/plugin/cloudDisk'

export interface DiskFolder extends CloudDiskFolderItem {
  /** Empty at the top of the disk. */
  parentId: string
}

type Entry = CloudDiskFileItem | DiskFolder

export interface Deleted {
  entry: Entry
  /** The names of the folders it lay in: they may be deleted as well. */
  folderPath: string
  by: string
  at: number
}

/** The folder that a file or folder lies in. */
export const homeOf = (entry: Entry) => ('fileName' in entry ? (entry.folderId ?? '') : entry.parentId)

/** Somebody's own disk, or that of a department. */
export class Disk {
  readonly files = new Map<string, CloudDiskFileItem>()
  readonly folders = new Map<string, DiskFolder>()
  /** The latest comes first. */
  readonly bin: Deleted[] = []
  readonly admins = { masterId: '', adminUserIds: [] as string[] }

  constructor(
    private store: Files,
    readonly diskType: CloudDiskType,
    readonly deptId?: string,
  ) {}

  addFolder(ownerId: string, folderName: string, parentId: string, createTime: number | string = Date.now()) {
    const { diskType, deptId } = this
    return this.put({ id: newId(), folderName, ownerId, createTime, diskType, deptId, parentId })
  }

  /** Every file has an address of its own. */
  addFile(ownerId: string, fileName: string, folderId: string, body: Buffer, createTime: number = Date.now()) {
    const id = newId()
    return this.put({
      id,
      fileName,
      fileSize: body.length,
      fileType: extname(fileName).slice(1),
      fileUrl: this.store.store(`disk-${id}${/\.\w+$/.exec(fileName)?.[0] ?? ''}`, body),
      ownerId,
      folderId,
      createTime,
      diskType: this.diskType,
    })
  }

  /** What is deleted lies in the bin. */
  remove(id: string, by: string) {
    const entry = this.files.get(id) ?? this.folders.get(id)
    if (!entry) return false
    if (!mayWrite(this, by, homeOf(entry))) throw new Refusal('FORBIDDEN')
    const names = this.pathTo(homeOf(entry)).map(({ folderName }) => folderName)
    this.files.delete(id)
    this.folders.delete(id)
    this.bin.unshift({ entry, folderPath: names.join('/'), by, at: Date.now() })
    return true
  }

  /** Takes these out of the bin. */
  takeOut(ids: string[]) {
    const taken = this.bin.filter(({ entry }) => ids.includes(entry.id))
    for (const one of taken) this.bin.splice(this.bin.indexOf(one), 1)
    return taken
  }

  /** Back to where it lay, or to the top of the disk when that folder is gone. */
  restore(ids: string[]) {
    const back = this.takeOut(ids)
    for (const { entry } of back) this.put(entry)
    for (const { entry } of back) {
      if (this.folders.has(homeOf(entry))) continue
      if ('fileName' in entry) entry.folderId = ''
      else entry.parentId = ''
    }
    return back.length
  }

  put<One extends Entry>(entry: One): One {
    if ('fileName' in entry) this.files.set(entry.id, entry)
    else this.folders.set(entry.id, entry)
    return entry
  }

  filesIn = (folderId: string) => [...this.files.values()].filter((file) => file.folderId === folderId)
  foldersIn = (parentId: string) => [...this.folders.values()].filter((folder) => folder.parentId === parentId)

  /** The folders from the top of the disk down to this one. */
  pathTo(folderId: string): DiskFolder[] {
    const folder = this.folders.get(folderId)
    return folder ? [...this.pathTo(folder.parentId), folder] : []
  }

  isEmpty = (folderId: string) => !this.filesIn(folderId).length && !this.foldersIn(folderId).length
  has = (name: string, folderId: string) =>
    this.filesIn(folderId).some(({ fileName }) => fileName === name) ||
    this.foldersIn(folderId).some(({ folderName }) => folderName === name)
}

/** A folder that somebody has opened to others, as far as they may read it themselves. */
interface Share {
  disk: Disk
  folderId: string
  by: string
  /** People and groups; none for a link. */
  targetUserIds: string[]
  expireTime: number
  allowEdit: boolean
}

/** What somebody sees of a disk. */
export interface View {
  disk: Disk
  files: CloudDiskFileItem[]
  folders: DiskFolder[]
  /** From the top of the disk, or of what was shared, down to the folder. */
  path: DiskFolder[]
}

/** The disks of everybody; each is furnished when it is first looked at. */
export class Disks {
  private disks = new Map<string, Disk>()
  readonly shares = new Map<string, Share>()
  config: CloudDiskConfig = {
    enabled: true,
    maxFileSize: 100,
    personalStorageLimit: 1024,
    teamStorageLimit: 10_240,
    allowedFileTypes: '*',
  }

  constructor(
    private store: Files,
    private organisation: Organisation,
  ) {}

  of({ user }: Person, diskType: string): Disk {
    const isTeam = diskType === CloudDiskType.TEAM
    if (!isTeam && diskType !== CloudDiskType.PERSONAL) throw new Refusal('NOT_FOUND')
    const owner = isTeam ? user.deptId : user.id
    if (!owner) throw new Refusal('FORBIDDEN')
    const key = `${diskType} ${owner}`
    const known = this.disks.get(key)
    if (known) return known
    const disk = new Disk(this.store, diskType, isTeam ? user.deptId : undefined)
    this.disks.set(key, disk)
    const owners = isTeam ? this.colleagues(owner) : [user.id]
    furnish(disk, owners)
    return disk
  }

  /** The disk on which somebody has this file or folder. */
  holding(me: Person, id: string): Disk {
    const found = this.find(me, id)
    if (!found) throw new Refusal('NOT_FOUND')
    return found
  }

  /** A folder on the user's own disks, or one that was shared with them. */
  look(me: Person, folderId: string, diskType: string): View {
    const own = folderId ? this.find(me, folderId) : this.of(me, diskType)
    if (own) return this.show(own, folderId, me.user.id)
    const share = [...this.shares.values()].find(
      (one) => one.expireTime > Date.now() && isBelow(one, folderId) && this.isTarget(me.user.id, one),
    )
    if (!share) throw new Refusal('NOT_FOUND')
    return this.lookThrough(share, folderId)
  }

  lookThrough(share: Share, folderId: string): View {
    if (!isBelow(share, folderId)) throw new Refusal('FORBIDDEN')
    const { path, ...view } = this.show(share.disk, folderId, share.by)
    return { ...view, path: path.slice(path.findIndex(({ id }) => id === share.folderId)) }
  }

  private show(disk: Disk, folderId: string, readerId: string): View {
    if (!mayRead(disk, readerId, folderId)) throw new Refusal('FORBIDDEN')
    const folders = disk.foldersIn(folderId).filter(({ id }) => mayRead(disk, readerId, id))
    return { disk, files: disk.filesIn(folderId), folders, path: disk.pathTo(folderId) }
  }

  private find = (me: Person, id: string) =>
    [CloudDiskType.PERSONAL, ...(me.user.deptId ? [CloudDiskType.TEAM] : [])]
      .map((type) => this.of(me, type))
      .find(({ files, folders }) => files.has(id) || folders.has(id))

  private isTarget = (userId: string, { targetUserIds }: Share) =>
    targetUserIds.some((id) => id === userId || this.organisation.teams.get(id)?.members.has(userId))

  private colleagues = (deptId: string) =>
    [...this.organisation.people.values()].filter(({ user }) => user.deptId === deptId).map(({ user }) => user.id)
}

const isBelow = ({ disk, folderId: top }: Share, folderId: string) => disk.pathTo(folderId).some(({ id }) => id === top)
