import type { Client } from '../../test/Client'
import type { World } from '../../test/world'

export const BURST = 3000
const CHAT = '青禾全员 Everyone'

/** Number of messages that arrive at once in the open chat, as after a reconnect. */
export async function measureBurst(
  { server }: World,
  { page }: Client,
): Promise<{ total: number; longestTask: number }> {
  await page.locator('.contact-row', { hasText: CHAT }).click()
  await page.locator('#message-box').hover()
  const timed = page.evaluate((count) => globalThis.bench.timeBurst(count), BURST)
  await page.waitForTimeout(1000)
  for (let number = 1; number <= BURST; number++) server.say('emma', CHAT, `消息 ${number}`)
  return timed
}
