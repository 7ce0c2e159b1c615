import { extname } from 'node:path'
import { type CloudDiskFileItem, type CloudDiskFolderItem, CloudDiskType } from '../../../ui/plugins/cloud-disk/types'
import { Refusal } from '../texts'
import type { Files } from './files'
import { newId } from './organisation'

export interface DiskFolder extends CloudDiskFolderItem {
  /** Empty at the top of the disk. */
  parentId: string
}

type Entry = CloudDiskFileItem | DiskFolder

export interface Deleted {
  entry: Entry
  /** The names of the folders above it, which may be deleted as well. */
  folderPath: string
  by: string
  at: number
}

/** Returns the folder that contains a file or folder. */
export const homeOf = (entry: Entry) => ('fileName' in entry ? (entry.folderId ?? '') : entry.parentId)

/** The cloud disk of a user or a department. */
export class Disk {
  readonly files = new Map<string, CloudDiskFileItem>()
  readonly folders = new Map<string, DiskFolder>()
  /** Newest first. */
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

  /** Moves a file or folder to the recycle bin. */
  remove(id: string, by: string) {
    const entry = this.files.get(id) ?? this.folders.get(id)
    if (!entry) return false
    if (!this.mayWrite(by, homeOf(entry))) throw new Refusal('FORBIDDEN')
    const names = this.pathTo(homeOf(entry)).map(({ folderName }) => folderName)
    this.files.delete(id)
    this.folders.delete(id)
    this.bin.unshift({ entry, folderPath: names.join('/'), by, at: Date.now() })
    return true
  }

  /** Removes these entries from the recycle bin and returns them. */
  takeOut(ids: string[]) {
    const taken = this.bin.filter(({ entry }) => ids.includes(entry.id))
    for (const one of taken) this.bin.splice(this.bin.indexOf(one), 1)
    return taken
  }

  /** Restores entries to their folder, or to the top of the disk if that folder is gone. */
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

  /** Whether the user may see what is in a folder: on a team disk every folder above it counts as well. */
  mayRead = (userId: string, folderId = '') =>
    this.diskType === CloudDiskType.PERSONAL ||
    this.pathTo(folderId).every((folder) => this.allows(folder, userId, 'read') || this.allows(folder, userId, 'write'))

  /** Whether the user may add something to a folder or remove it. */
  mayWrite(userId: string, folderId = '') {
    const folder = this.folders.get(folderId)
    if (this.diskType === CloudDiskType.PERSONAL || !folder) return true
    return this.mayRead(userId, folderId) && this.allows(folder, userId, 'write')
  }

  /** Whether the user may change these rights. */
  mayGrant = (userId: string, { ownerId }: DiskFolder) =>
    [ownerId, this.admins.masterId, ...this.admins.adminUserIds].includes(userId)

  private allows(folder: DiskFolder, userId: string, right: 'read' | 'write') {
    if (this.mayGrant(userId, folder)) return true
    return folder[`${right}All`] !== false || !!folder[`${right}UserIds`]?.includes(userId)
  }
}
