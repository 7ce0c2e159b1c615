import type { Client } from '../../test/Client'
import type { World } from '../../test/world'

export const FLOOD = { messages: 1000, seconds: 10, chats: 3000 }

/** What so many messages bring about in a client that knows so many chats, and the memory it takes afterwards. */
export async function measureFlood({ server }: World, { page }: Client) {
  const { messages, seconds, chats } = FLOOD
  server.addChats('lilei', chats)
  await page.reload()
  await page.locator('.contact-row', { hasText: '韩梅梅' }).click()
  await page.waitForTimeout(3000)

  const watched = page.evaluate((time) => globalThis.bench.watchFlood(time), (seconds + 1) * 1000)
  await server.flood('lilei', messages, { every: (seconds * 1000) / messages, chats })
  const seen = await watched

  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return { ...seen, memory: usedSize / 1e6 }
}
