import { existsSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs'
import { rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { persist } from './persist'

/** An entry of the index file, with its fields in this order. */
export interface FileIndexEntry {
  id: string
  path: string
}

const FILE_NAME = 'file-index.json'

// Downloading a folder adds thousands of entries: write them in batches.
const PAUSE_MS = 200

/** Maps the ids of a user's files and folders to paths. Reads the index file again if others have changed it. */
export class FileIndex {
  private readonly file: string
  private readonly paths = new Map<string, string>()
  /** File ids by path: of entries, and of running downloads. The keys are as the file system compares paths. */
  private readonly owners = new Map<string, string>()
  private readonly reserved = new Map<string, string>()
  private readonly unsaved = new Map<string, string>()
  private ignoresCase = false
  private lastSeen: string | undefined
  private nextWrite: Promise<void> | undefined
  private pauseAfterWrite: Promise<unknown> = Promise.resolve()

  constructor(private readonly userFolder: string) {
    this.file = join(userFolder, FILE_NAME)
  }

  find(id: string): string | undefined {
    this.readIndexFile()
    return this.paths.get(id)
  }

  /** Returns true if the path belongs to another id. */
  isTaken(path: string, id: string): boolean {
    const name = this.comparable(path)
    return [this.owners.get(name), this.reserved.get(name)].some((owner) => owner !== undefined && owner !== id)
  }

  /** Reserves a path for a running download. */
  reserve({ id, path }: FileIndexEntry): void {
    this.reserved.set(this.comparable(path), id)
  }

  release(path: string): void {
    this.reserved.delete(this.comparable(path))
  }

  /** Adds an entry, which `find` returns at once. Resolves when it is written; the next write repeats a failed one. */
  async add({ id, path }: FileIndexEntry): Promise<void> {
    if (this.find(id) === path && !this.unsaved.has(id)) return
    this.put(id, path)
    this.unsaved.set(id, path)
    this.nextWrite ??= this.writeSoon()
    await this.nextWrite
  }

  private put(id: string, path: string): void {
    this.paths.set(id, path)
    const name = this.comparable(path)
    if (!this.owners.has(name)) this.owners.set(name, id)
  }

  private comparable(path: string): string {
    return this.ignoresCase ? path.normalize().toUpperCase().toLowerCase() : path
  }

  /** Reads the index file if it has changed. Returns false if it can't be read. */
  readIndexFile(): boolean {
    try {
      const seen = this.fileState()
      if (seen === this.lastSeen) return true
      const entries = seen ? entriesOf(readFileSync(this.file, 'utf8')) : []
      // Tested with the index file itself. Before that exists, assume the system's default.
      this.ignoresCase = seen
        ? existsSync(join(this.userFolder, FILE_NAME.toUpperCase()))
        : process.platform !== 'linux'
      this.paths.clear()
      this.owners.clear()
      for (const { id, path } of entries) if (!this.paths.has(id)) this.put(id, path)
      for (const [id, path] of this.unsaved) this.put(id, path)
      this.lastSeen = seen
      return true
    } catch (error) {
      console.error('读取索引文件失败:', error)
      return false
    }
  }

  /** Returns a text that changes with the file, or an empty one if there is no file. */
  private fileState(): string {
    const file = statSync(this.file, { throwIfNoEntry: false })
    return file ? `${file.ino} ${file.size} ${file.mtimeMs}` : ''
  }

  /** Schedules a write, which includes all entries that are added before it starts. */
  private writeSoon(): Promise<void> {
    const write = this.pauseAfterWrite.then(() => {
      this.nextWrite = undefined
      return persist(() => this.writeIndexFile())
    })
    this.pauseAfterWrite = write.catch(() => {}).then(() => pause(PAUSE_MS))
    return write
  }

  /** Writes synchronously, for the exit of the host. */
  saveNow(): void {
    if (!this.unsaved.size || !this.readIndexFile()) return
    const newFile = `${this.file}.last`
    writeFileSync(newFile, this.serialize(), { flush: true })
    renameSync(newFile, this.file)
  }

  private serialize(): string {
    return JSON.stringify(
      Array.from(this.paths, ([id, path]) => ({ id, path })),
      null,
      2,
    )
  }

  /** Replaces the file in one step, so that it is never incomplete. Reads it first, to keep what others have added. */
  private async writeIndexFile(): Promise<void> {
    if (!this.readIndexFile()) throw new Error(`${this.file} can't be read`)
    const written = [...this.unsaved]
    const newFile = `${this.file}.new`
    await writeFile(newFile, this.serialize(), { flush: true })
    await rename(newFile, this.file)
    this.lastSeen = this.fileState()
    for (const [id, path] of written) if (this.unsaved.get(id) === path) this.unsaved.delete(id)
  }
}

/** Parses the index file. Invalid content counts as an empty list. */
function entriesOf(text: string): FileIndexEntry[] {
  try {
    const content: unknown = JSON.parse(text)
    return Array.isArray(content) ? content.filter(isEntry) : []
  } catch (error) {
    console.error('读取索引文件失败:', error)
    return []
  }
}

const isEntry = (value: Partial<FileIndexEntry> | null): value is FileIndexEntry =>
  typeof value?.id === 'string' && typeof value.path === 'string'
