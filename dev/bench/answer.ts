import type { Client } from '../../test/Client'

const WATCH_MS = 8000

/** Returns the longest task in milliseconds while an AI answer of 50 kB arrives in 2,000 pieces. */
export async function measureAnswer({ page }: Client): Promise<number> {
  await page.getByRole('button', { name: 'Workspace' }).hover()
  await page.getByRole('link', { name: 'AI Assistant' }).click()
  const field = page.getByRole('textbox', { name: 'Enter message' })
  await field.fill('Tell me a long story')
  await page.waitForTimeout(1000)
  const watched = page.evaluate((time) => globalThis.bench.watchFlood(time), WATCH_MS)
  await field.press('Enter')
  const { longTasks } = await watched
  await page.getByRole('listitem').getByText('Chapter 180').waitFor()
  await page.getByRole('link', { name: /^Chats/ }).click()
  return Math.max(0, ...longTasks)
}
