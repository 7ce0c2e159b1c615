import { execFile } from 'node:child_process'
import { chmod } from 'node:fs/promises'
import { promisify } from 'node:util'

const run = promisify(execFile)

/** Stored files are copies: a change to one would be lost with the next download. */
export class FilePermissionService {
  /** Never fails: a file that can be written is as good. */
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
