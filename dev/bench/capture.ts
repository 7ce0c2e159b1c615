import type { Client } from '../../test/Client'
import { startCapture } from '../../test/startCapture'
import { median } from './median'

const RUNS = 7

/** Returns the milliseconds from pressing the shortcut until the user can select a region of the screen. */
export async function measureCapture(client: Client): Promise<number> {
  const times: number[] = []
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now()
    const sheet = await startCapture(client)
    times.push(performance.now() - start)
    const closed = sheet.waitForEvent('close')
    void sheet.keyboard.press('Escape').catch(() => {}) // the page closes before the key is released
    await closed
  }
  return median(times)
}
