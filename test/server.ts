import { build } from '../dev/build'
import { startServer } from '../dev/server'

let built: Promise<string> | undefined
/** Builds the client for browsers when a test first requests it. */
function pages(): Promise<string> {
  const folder = `${process.env.CLIENT_BUILD}/web`
  built ??= build(folder, { type: 'WEB', isForUsers: true }).then(() => folder)
  return built
}

/** Starts a practice server on a free loopback address, so that test files can run in parallel. */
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
