import type { Client } from '../../test/Client'
import { median } from './median'

const ROUNDS = 7

/** Measures opening a folder of 3,000 files on the cloud disk, from the click to its first rows. */
export async function measureDisk({ page }: Client): Promise<number> {
  const archive = '[aria-label="档案 Archive"]'
  await page.evaluate(() => {
    location.hash = '#/index/cloud-disk/personal'
  })
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    await page.locator(archive).waitFor()
    await page.waitForTimeout(300)
    times.push(
      await page.evaluate(
        (archive) =>
          globalThis.bench.timeToSee('[aria-label="Scan 0001.png"]', () =>
            document.querySelector<HTMLElement>(archive)?.click(),
          ),
        archive,
      ),
    )
    await page.locator('.im-top .back').click()
  }
  return median(times)
}
