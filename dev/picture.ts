import { join } from 'node:path'
import { startWorld } from '../test/world'
import { prepareBrowser } from './browser'
import { buildPractice } from './build'

// Takes the screenshot at the top of the README.
prepareBrowser()
await buildPractice()
const endings: (() => Promise<void>)[] = []
const world = await startWorld((end) => endings.push(end))

try {
  const { page } = await world.client('emma')
  await page.locator('.contact-row').filter({ hasText: 'R&D' }).click()
  await page.getByText('benchmark.csv').waitFor()
  await page.waitForLoadState('networkidle')
  await page.screenshot({ path: join(import.meta.dirname, 'assets/client.png'), animations: 'disabled' })
} finally {
  for (const end of endings) await end()
}
