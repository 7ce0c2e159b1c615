import type { Client } from '../../test/Client'
import type { World } from '../../test/world'

export const READ_BACK = 5000
const WATCH_MS = 5000
const CHAT = '青禾全员 Everyone'
const TEXTS = [
  '收到',
  'The new canteen has dumplings today.',
  '周报已经发到邮箱了，麻烦大家看一下有没有遗漏的内容，特别是上周上线的两个功能和对应的数据。',
]

/** Returns the percentage of late frames while the user scrolls up through a very long chat. */
export async function measureReadingBack({ server }: World, { page }: Client): Promise<number> {
  await page.locator('.contact-row', { hasText: CHAT }).click()
  await page.locator('#message-box').hover()
  // While the user reads older messages, the client keeps all new ones in the list.
  await page.mouse.wheel(0, -2000)
  await page.waitForTimeout(500)
  for (let count = 0; count < READ_BACK; count++) server.say('emma', CHAT, TEXTS[count % TEXTS.length] ?? '')
  await page.getByRole('button', { name: String(READ_BACK) }).waitFor({ timeout: 180_000 })
  await page.evaluate(() => document.getElementById('message-box')?.scrollBy(0, 400_000))
  await page.waitForTimeout(1000)

  const end = Date.now() + WATCH_MS
  const late = page.evaluate((time) => globalThis.bench.watchFrames(time), WATCH_MS)
  while (Date.now() < end) await page.mouse.wheel(0, -80)
  return late
}
