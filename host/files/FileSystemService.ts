import { existsSync, lstatSync, mkdirSync, realpathSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import { dirname, join, relative, sep } from 'node:path'
import { app } from 'electron'
import { escapes, isWithin, resolveSafeChildPath } from './fileNames'

// Names of stored files never start with a dot, so these can't conflict.
const UNFINISHED = /^\.download-(\d+)-\d+$/
const thisStart = Date.now()
let unfinished = 0

/** Returns a temporary path in the same folder, for a file that is being downloaded. */
export const unfinishedPath = (path: string): string => join(dirname(path), `.download-${thisStart}-${++unfinished}`)

/** Manages the folders of downloaded files: one per user, with one per month in it. */
export class FileSystemService {
  private readonly filesRoot = join(app.getPath('userData'), 'files')

  getUserFilesDir(userId: string | undefined): string {
    return userId ? resolveSafeChildPath(this.filesRoot, userId) : this.filesRoot
  }

  ensureDirectoryExists(dir: string): void {
    mkdirSync(dir, { recursive: true })
  }

  /** Returns the path of a file in this month's folder, and creates the folders above it. */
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

  /** Returns true if the path exists, even as a broken link. */
  fileExists(path: string): boolean {
    return lstatSync(path, { throwIfNoEntry: false }) !== undefined
  }

  /** Returns true if the path exists and doesn't lead outside the user's folder through a link. */
  isStored(userFolder: string, path: string): boolean {
    return existsSync(path) && !leadsOut(userFolder, path)
  }

  /** Deletes incomplete downloads of earlier runs. */
  async removeUnfinished(folder = this.filesRoot): Promise<void> {
    const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
    for (const entry of entries) {
      const path = join(folder, entry.name)
      const [, start] = UNFINISHED.exec(entry.name) ?? []
      if (entry.isFile() && start && Number(start) !== thisStart) await rm(path, { force: true }).catch(console.error)
      // The user may have moved a folder to another disk and left a link.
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

/** Returns true if a link below a month's folder leads outside the user's folder. */
function leadsOut(userFolder: string, path: string): boolean {
  const real = realpathSync(path)
  const [month = ''] = relative(userFolder, path).split(sep)
  const homes = month === '..' ? [userFolder] : [userFolder, join(userFolder, month)]
  return !homes.some((home) => existsSync(home) && isWithin(realpathSync(home), real))
}
