import { execFile } from 'node:child_process'
import { chmod, writeFile } from 'node:fs/promises'
import { promisify } from 'node:util'
import { APP_CONFIG } from '../config'

const run = promisify(execFile)

/** Sets the attributes of stored files. */
export class FilePermissionService {
  /**
   * Marks a file as downloaded, as browsers do, so that Windows and macOS warn before they run anything in it.
   * Only logs a failure: some file systems can't store the mark.
   */
  async markAsDownloaded(path: string): Promise<void> {
    try {
      if (process.platform === 'win32') await writeFile(`${path}:Zone.Identifier`, '[ZoneTransfer]\r\nZoneId=3\r\n')
      if (process.platform === 'darwin') {
        const seconds = Math.floor(Date.now() / 1000).toString(16)
        await run('xattr', ['-w', 'com.apple.quarantine', `0081;${seconds};${APP_CONFIG.APP.NAME};`, path])
      }
    } catch (error) {
      console.warn(`The origin of a file can't be marked: ${path}`, error)
    }
  }

  /** Keeps users from editing the local copy, which the next download would replace. Only logs a failure. */
  async setFileReadOnly(path: string): Promise<void> {
    try {
      if (process.platform === 'win32') await run('attrib', ['+R', path])
      else await chmod(path, 0o444)
      console.info(`文件已设置为只读模式: ${path}`)
    } catch (error) {
      console.error(`设置文件只读模式失败: ${path}`, error)
    }
  }
}
