import { existsSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs'
import { rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { persist } from './persist'

/** One element of the file; its fields are written in this order. */
export interface FileIndexEntry {
  id: string
  path: string
}

const FILE_NAME = 'file-index.json'

// A folder of the disk brings thousands of files, whose entries are written together.
const PAUSE_MS = 200

/** Where the files and folders of one user lie. The file is read anew whenever somebody else has changed it. */
export class FileIndex {
  private readonly file: string
  private readonly paths = new Map<string, string>()
  /** Whose a path is, by its name as the disk compares it; and the same for running downloads. */
  private readonly owners = new Map<string, string>()
  private readonly claims = new Map<string, string>()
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

  /** Whether a path belongs to another id. */
  isTaken(path: string, id: string): boolean {
    const name = this.comparable(path)
    return [this.owners.get(name), this.claims.get(name)].some((owner) => owner !== undefined && owner !== id)
  }

  /** Keeps a path for a download until it is released or entered. */
  claim({ id, path }: FileIndexEntry): void {
    this.claims.set(this.comparable(path), id)
  }

  release(path: string): void {
    this.claims.delete(this.comparable(path))
  }

  /** Counts at once, and completes when it is written. What can't be written goes with the next entry. */
  async enter({ id, path }: FileIndexEntry): Promise<void> {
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

  /** Tells whether it is known what the file says. */
  readIndexFile(): boolean {
    try {
      const seen = this.look()
      if (seen === this.lastSeen) return true
      const entries = seen ? entriesOf(readFileSync(this.file, 'utf8')) : []
      // Until there is a file to ask for by another name, the system's usual way holds.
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

  /** What tells one state of the file from another; empty when there is none. */
  private look(): string {
    const file = statSync(this.file, { throwIfNoEntry: false })
    return file ? `${file.ino} ${file.size} ${file.mtimeMs}` : ''
  }

  /** Whatever is entered until the write begins goes with it. */
  private writeSoon(): Promise<void> {
    const write = this.pauseAfterWrite.then(() => {
      this.nextWrite = undefined
      return persist(() => this.writeIndexFile())
    })
    this.pauseAfterWrite = write.catch(() => {}).then(() => pause(PAUSE_MS))
    return write
  }

  /** For the end of the host, which waits for nobody. */
  saveNow(): void {
    if (!this.unsaved.size || !this.readIndexFile()) return
    const newFile = `${this.file}.last`
    writeFileSync(newFile, this.spell(), { flush: true })
    renameSync(newFile, this.file)
  }

  private spell(): string {
    return JSON.stringify(
      Array.from(this.paths, ([id, path]) => ({ id, path })),
      null,
      2,
    )
  }

  /** In one step: whoever reads the file finds the old text or the new one. Unread, what it says would be lost. */
  private async writeIndexFile(): Promise<void> {
    if (!this.readIndexFile()) throw new Error(`${this.file} can't be read`)
    const written = [...this.unsaved]
    const newFile = `${this.file}.new`
    await writeFile(newFile, this.spell(), { flush: true })
    await rename(newFile, this.file)
    this.lastSeen = this.look()
    for (const [id, path] of written) if (this.unsaved.get(id) === path) this.unsaved.delete(id)
  }
}

/** Text that doesn't parse, or is no list, counts as an empty one. */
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
