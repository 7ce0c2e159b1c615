import type { Client } from '../../test/Client'
import type { World } from '../../test/world'
import { STORAGE_KEYS } from '../../ui/constants/storageKeys'
import { newId } from '../server/state/organisation'

export const FLOOD = { messages: 1000, seconds: 10, chats: 3000 }

/** Stores `count` unread messages for each chat, which the client finds after a reload. */
const leaveUnread = ({ page }: Client, chatIds: readonly string[], count: number): Promise<void> =>
  page.evaluate(([key, text]) => addEventListener('pagehide', () => localStorage.setItem(key, text)), [
    STORAGE_KEYS.stores.chat,
    JSON.stringify({
      chatLastTime: Object.fromEntries(chatIds.map((id) => [id, Date.now()])),
      chatLastMessage: Object.fromEntries(chatIds.map((id) => [id, '你好'])),
      chatUnreadId: Object.fromEntries(chatIds.map((id) => [id, Array.from({ length: count }, newId)])),
    }),
  ] as const)

/** Measures a client with many chats while many messages arrive, and its memory use afterwards. */
export async function measureFlood({ server }: World, client: Client, chatIds: readonly string[], unread: number) {
  const { messages, seconds } = FLOOD
  const { page } = client
  await leaveUnread(client, chatIds, unread)
  await page.reload()
  await page.locator('.contact-row').first().click()
  await page.waitForTimeout(3000)

  const watched = page.evaluate((time) => globalThis.bench.watchFlood(time), (seconds + 1) * 1000)
  await server.flood('lilei', messages, { every: (seconds * 1000) / messages, chats: chatIds.length })
  const seen = await watched

  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return { ...seen, memory: usedSize / 1e6 }
}
