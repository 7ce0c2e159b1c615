import { spawn } from 'node:child_process'
import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'

/**
 * Replaces the running AppImage with the new version and starts it. This overrides a method of electron-updater, which
 * deletes the old file first: if moving the new one then fails, the user has no client at all.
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
  // `waitForSingleInstance` reads it: the new version waits until this one has quit.
  const env = { ...process.env, APPIMAGE_SILENT_INSTALL: 'true' }
  spawn(program, [], { detached: true, stdio: 'ignore', env }).on('error', console.error).unref()
  return true
}
