import { spawn } from 'node:child_process'
import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'

/**
 * Replaces the running AppImage by the new version and starts that. A method of the update client: its own one deletes
 * the old file first, and leaves no client at all when the new one can't be moved.
 */
export function replaceAppImage(this: { installerPath: string }): boolean {
  const { APPIMAGE: program } = process.env
  if (!program) throw new Error('APPIMAGE names no program')
  const copy = `${program}.new`
  try {
    writeFileSync(copy, readFileSync(this.installerPath), { mode: 0o755, flush: true })
    renameSync(copy, program)
  } catch (error) {
    rmSync(copy, { force: true })
    throw error
  }
  // The name of this variable is the update client's: the new version waits until this one has quit.
  const env = { ...process.env, APPIMAGE_SILENT_INSTALL: 'true' }
  spawn(program, [], { detached: true, stdio: 'ignore', env }).on('error', console.error).unref()
  return true
}
