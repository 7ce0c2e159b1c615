import { existsSync, lstatSync, mkdirSync, realpathSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import { dirname, join, relative, sep } from 'node:path'
import { app } from 'electron'
import { escapes, isWithin, resolveSafeChildPath } from './fileNames'

// No stored file begins with a dot, so these names are the host's own.
const UNFINISHED = /^\.download-(\d+)-\d+$/
const thisStart = Date.now()
let unfinished = 0

/** Where the body of a file is written until it is whole: beside the file. */
export const unfinishedPath = (path: string): string => join(dirname(path), `.download-${thisStart}-${++unfinished}`)

/** The folders of the local files: one per user, and in it one per month. */
export class FileSystemService {
  private readonly filesRoot = join(app.getPath('userData'), 'files')

  getUserFilesDir(userId: string | undefined): string {
    return userId ? resolveSafeChildPath(this.filesRoot, userId) : this.filesRoot
  }

  ensureDirectoryExists(dir: string): void {
    mkdirSync(dir, { recursive: true })
  }

  /** The place of a file in this month's folder; the folder that is to hold it is there afterwards. */
  createFilePath(userFolder: string, fileName: string): string {
    const path = resolveSafeChildPath(monthFolder(userFolder), fileName)
    this.createInside(userFolder, dirname(path), fileName)
    return path
  }

  createFolderPath(userFolder: string, folderPath: string): string {
    const path = resolveSafeChildPath(monthFolder(userFolder), folderPath)
    this.createInside(userFolder, path, folderPath)
    return path
  }

  /** Whether anything is there, be it a link to nothing. */
  fileExists(path: string): boolean {
    return lstatSync(path, { throwIfNoEntry: false }) !== undefined
  }

  /** Whether a file of the user is there: what a link brings in from elsewhere is none. */
  isStored(userFolder: string, path: string): boolean {
    return existsSync(path) && !leadsOut(userFolder, path)
  }

  /** Removes what an earlier run could not finish. */
  async removeUnfinished(folder = this.filesRoot): Promise<void> {
    const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
    for (const entry of entries) {
      const path = join(folder, entry.name)
      const [, start] = UNFINISHED.exec(entry.name) ?? []
      if (entry.isFile() && start && Number(start) !== thisStart) await rm(path, { force: true }).catch(console.error)
      // The user may have moved a whole store to another disk and left a link.
      if (entry.isDirectory() || (entry.isSymbolicLink() && folder === this.filesRoot))
        await this.removeUnfinished(path)
    }
  }

  private createInside(userFolder: string, folder: string, asked: string): void {
    let existing = folder
    while (!existsSync(existing)) existing = dirname(existing)
    if (isWithin(userFolder, existing) && leadsOut(userFolder, existing)) throw escapes(asked, realpathSync(existing))
    mkdirSync(folder, { recursive: true })
  }
}

function monthFolder(userFolder: string): string {
  const now = new Date()
  return join(userFolder, `${now.getFullYear()}-${String(now.getMonth() + 1).padStart(2, '0')}`)
}

/** Whether a link below a month's folder leads out of the user's files. */
function leadsOut(userFolder: string, path: string): boolean {
  const real = realpathSync(path)
  const [month = ''] = relative(userFolder, path).split(sep)
  const homes = month === '..' ? [userFolder] : [userFolder, join(userFolder, month)]
  return !homes.some((home) => existsSync(home) && isWithin(realpathSync(home), real))
}
