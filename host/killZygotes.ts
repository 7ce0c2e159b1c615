import { readFileSync } from 'node:fs'

/**
 * On Linux the new version inherits the lines to the old one's helper processes. They would wait on them for as long as
 * it runs, and hold the old program with its whole size.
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
