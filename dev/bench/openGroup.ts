import type { Client } from '../../test/Client'
import type { World } from '../../test/world'
import { median } from './median'

export const MEMBERS = 2000
const ROUNDS = 11

/** Measures opening the page of a large group, with the server's time, and the longest frame while scrolling it. */
export async function measureGroup({ server }: World, { page }: Client): Promise<{ opening: number; frame: number }> {
  const open = (name: string) => page.locator('.contact-row', { hasText: name })
  server.addPeople(MEMBERS, { group: 'R&D <Sprint 42>' })
  await page.getByRole('link', { name: /^Groups/ }).click()
  const id = await open('Sprint').getAttribute('data-id')

  const times: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    await open('Hiking').click()
    await page.waitForTimeout(300)
    const row = `[data-id="${id}"]`
    times.push(
      await page.evaluate(
        (row) =>
          globalThis.bench.timeToSee('.member-card:nth-child(8)', () =>
            document.querySelector<HTMLElement>(row)?.click(),
          ),
        row,
      ),
    )
  }
  const frame = await page.evaluate(() => globalThis.bench.scrollThrough('.detail-pane .page'))
  await page.getByRole('link', { name: /^Chats/ }).click()
  return { opening: median(times), frame }
}
