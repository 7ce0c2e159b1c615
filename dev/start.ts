import { once } from 'node:events'
import { buildPractice, buildPracticePages } from './build'
import { openClient } from './openClient'
import { startServer } from './server'

const [command = 'start'] = process.argv.slice(2)

/** Serves the pages from their sources, with hot reloading. */
async function servePages(): Promise<void> {
  const { createServer } = await import('vite')
  const pages = await createServer({ mode: 'practice' })
  await pages.listen()
  process.env.CLIENT_PAGES = pages.resolvedUrls?.local[0]
}

async function serve(): Promise<void> {
  const { accounts } = await startServer({ pages: buildPracticePages })
  console.log('The practice server runs on this machine. Sign in as')
  for (const { loginName, name, password, about } of accounts) {
    console.log(`  ${loginName.padEnd(10)} ${password}  ${name}: ${about}`)
  }
  console.log('The same client for a browser is at http://localhost:8080')
}

/** Runs the client, and exits with it. */
async function runClient(): Promise<never> {
  const client = openClient(await buildPractice())
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => client.kill(signal))
  const [code] = await once(client, 'exit')
  process.exit(code ?? 1)
}

try {
  if (command !== 'client') await serve()
  if (command === 'dev') await servePages()
  if (command !== 'server') await runClient()
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  process.exit(1)
}
