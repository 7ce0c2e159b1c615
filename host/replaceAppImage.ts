import { spawn } from 'node:child_process'
import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'

/**
 * Runs a program without the files and sockets of this process. If it inherited them, the helper processes of this
 * version would keep running, and its AppImage would stay mounted.
 */
const START = 'for n in $(ls /proc/$$/fd); do ((n > 2)) && eval "exec $n>&-"; done; exec "$0"'

/**
 * Replaces the running AppImage with the new version and starts it. This overrides a method of electron-updater, which
 * deletes the old file first: if moving the new one then fails, the user has no client at all.
 */
export function replaceAppImage(this: { installerPath: string }): boolean {
  const { APPIMAGE: program, APPDIR: mounted } = process.env
  if (!program) throw new Error('APPIMAGE names no program')
  const copy = `${program}.new`
  try {
    writeFileSync(copy, readFileSync(this.installerPath), { mode: 0o755, flush: true })
    renameSync(copy, program)
    rmSync(this.installerPath)
  } catch (error) {
    rmSync(copy, { force: true })
    throw error
  }
  // `waitForSingleInstance` reads it: the new version waits until this one has quit.
  const env: NodeJS.ProcessEnv = { APPIMAGE_SILENT_INSTALL: 'true' }
  // PATH and others contain folders of the mounted AppImage. Once it is unmounted, other users could create them.
  const stays = (path: string): boolean => !path.startsWith(`${mounted}/`) && path !== mounted
  for (const [name, value] of Object.entries(process.env)) env[name] = value?.split(':').filter(stays).join(':')
  spawn('bash', ['-c', START, program], { detached: true, stdio: 'ignore', env }).on('error', console.error).unref()
  return true
}
