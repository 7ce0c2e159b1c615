import { build } from '../dev/build'
import { startServer } from '../dev/server'

let built: Promise<string> | undefined
/** Most files need no client for browsers; it goes with the run's own client. */
function pages(): Promise<string> {
  const folder = `${process.env.CLIENT_BUILD}/web`
  built ??= build(folder, { type: 'WEB', isForUsers: true }).then(() => folder)
  return built
}

/** Files that run side by side each get an address of their own. */
export async function startServerSomewhere() {
  for (let last = 2; last < 255; last++) {
    const host = `127.0.0.${last}`
    try {
      return { host, server: await startServer({ host, pages }) }
    } catch (error) {
      if (!String(error).includes('is taken')) throw error
    }
  }
  throw new Error('Every loopback address has a practice server.')
}
