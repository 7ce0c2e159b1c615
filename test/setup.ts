import { rmSync } from 'node:fs'
import { prepareBrowser } from '../dev/browser'
import { build } from '../dev/build'

/** Builds the client for this run only, so that another build can't change it. */
export async function setup(): Promise<() => void> {
  prepareBrowser({ isHeadless: true })
  const folder = `dist/test-${process.pid}`
  process.env.CLIENT_BUILD = folder
  await build(folder, { config: 'test/vite.config.ts', isForUsers: true })
  return () => rmSync(folder, { recursive: true, force: true })
}
