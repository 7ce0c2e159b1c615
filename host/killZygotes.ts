import { readFileSync } from 'node:fs'

/**
 * Ends the zygote processes of this client before a new version takes over. On Linux the new version inherits their
 * sockets, so they would keep running, and the old AppImage would stay mounted.
 */
export function killZygotes(): void {
  if (process.platform !== 'linux') return
  try {
    const children = readFileSync(`/proc/self/task/${process.pid}/children`, 'utf8').trim().split(' ')
    const isHelper = (id: string): boolean => readFileSync(`/proc/${id}/cmdline`, 'utf8').includes('--type=zygote')
    for (const id of children.filter(isHelper)) process.kill(Number(id))
  } catch (error) {
    console.warn('[update] helper processes stay:', error)
  }
}
