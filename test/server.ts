import { startServer } from '../dev/server'

/** Files that run side by side each get an address of their own. */
export async function startServerSomewhere() {
  for (let last = 2; last < 255; last++) {
    const host = `127.0.0.${last}`
    try {
      return { host, server: await startServer({ host }) }
    } catch (error) {
      if (!String(error).includes('is taken')) throw error
    }
  }
  throw new Error('Every loopback address has a practice server.')
}
