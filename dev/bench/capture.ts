import type { Client } from '../../test/Client'
import { startCapture } from '../../test/startCapture'
import { median } from './median'

const RUNS = 7

/** Milliseconds from the keys to a screen out of which a region can be cut. */
export async function measureCapture(client: Client): Promise<number> {
  const times: number[] = []
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now()
    const sheet = await startCapture(client)
    times.push(performance.now() - start)
    const closed = sheet.waitForEvent('close')
    void sheet.keyboard.press('Escape').catch(() => {}) // the page is gone before the key is up
    await closed
  }
  return median(times)
}
