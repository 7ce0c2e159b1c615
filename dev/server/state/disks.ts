import { type CloudDiskConfig, type CloudDiskFileItem, CloudDiskType } from '../../../ui/plugins/cloud-disk/types'
import { Refusal } from '../texts'
import { Disk, type DiskFolder } from './Disk'
import type { Files } from './files'
import type { Organisation, Person } from './organisation'

/** A shared folder. Others see what the user who shared it may read. */
interface Share {
  disk: Disk
  folderId: string
  by: string
  /** Users and groups. Empty for a link. */
  targetUserIds: string[]
  expireTime: number
  allowEdit: boolean
}

/** The part of a disk that a user may see. */
export interface View {
  disk: Disk
  files: CloudDiskFileItem[]
  folders: DiskFolder[]
  /** From the top of the disk or the shared folder down to this folder. */
  path: DiskFolder[]
}

/** All cloud disks. `seed` fills each one on its first use. */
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
    private seed: (disk: Disk, ownerIds: string[]) => void,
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
    this.seed(disk, owners)
    return disk
  }

  /** Returns the user's disk that contains this file or folder. */
  holding(me: Person, id: string): Disk {
    const found = this.find(me, id)
    if (!found) throw new Refusal('NOT_FOUND')
    return found
  }

  /** Returns a folder of the user's disks, or one that was shared with the user. */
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
    if (!disk.mayRead(readerId, folderId)) throw new Refusal('FORBIDDEN')
    const folders = disk.foldersIn(folderId).filter(({ id }) => disk.mayRead(readerId, id))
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
