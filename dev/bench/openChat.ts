import type { Client } from '../../test/Client'
import type { World } from '../../test/world'
import type { Message } from '../../ui/types'
import { median } from './median'

const MESSAGES = 150
const ROUNDS = 21

/** Repeats the messages of an existing conversation until the chat has enough of them. */
async function fillChat({ server, host }: World, chatId: string): Promise<string> {
  const history = `http://${host}:8080/tiq/sdk/message/query?chatId=${chatId}&type=friend`
  const answer = await fetch(history, { headers: { 'sa-token': server.signIn('lilei', { deviceId: 'bench' }) } })
  const { data } = (await answer.json()) as { data: Message[] }
  const lines = data.filter(({ messageType }) => messageType !== 'back')
  let newest = ''
  for (let count = 0; count < MESSAGES; count++) {
    const { fromId, content = '', messageType, extend } = lines[count % lines.length] as Message
    const [from, to] = fromId === chatId ? ['hanmeimei', 'lilei'] : ['lilei', 'hanmeimei']
    newest = server.say(from, to, content, { messageType, extend })
  }
  return newest
}

/** Measures opening a chat of 150 mixed messages, and for comparison showing 150 empty rows. */
export async function measureOpening(world: World, { page }: Client): Promise<{ chat: number; bare: number }> {
  const row = (name: string) => page.locator('.contact-row', { hasText: name })
  const chatId = (await row('韩梅梅').getAttribute('data-id')) ?? ''
  const newest = `#m-${await fillChat(world, chatId)}`
  await row('韩梅梅').click()
  await page.locator(newest).waitFor()

  const times: { chat: number[]; bare: number[] } = { chat: [], bare: [] }
  for (let round = 0; round < ROUNDS; round++) {
    await row('Emma').click()
    await page.locator(newest).waitFor({ state: 'detached' })
    await page.waitForTimeout(300)
    const opened = await page.evaluate(
      ([chat, newest]) => globalThis.bench.timeToSee(newest, () => document.querySelector<HTMLElement>(chat)?.click()),
      [`[data-id="${chatId}"]`, newest] as const,
    )
    times.chat.push(opened)
    await page.waitForTimeout(300)
    times.bare.push(await page.evaluate(() => globalThis.bench.openBareList()))
  }
  return { chat: median(times.chat), bare: median(times.bare) }
}
