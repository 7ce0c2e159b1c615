import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { practiceHost } from '../../test/Client'
import { HostProcess } from '../../test/HostProcess'
import type { World } from '../../test/world'
import { median } from './median'

const RUNS = 7
/** Beside the practice client, where it finds the same 'electron'. */
export const emptyHost = join(dirname(practiceHost), 'emptyHost.mjs')

/** Returns the milliseconds from starting the host until the account name can be typed. */
async function timeStart(script: string, data: string, ip: string): Promise<number> {
  const start = performance.now()
  const host = new HostProcess(script, { CLIENT_DATA: data, CLIENT_STORAGE: JSON.stringify({ ip }) })
  await host.run(async ({ BrowserWindow }) => {
    const isUsable = `Boolean(document.querySelector('[name=username]'))`
    while (!(await BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(isUsable))) {
      await new Promise((resolve) => setTimeout(resolve, 2))
    }
  })
  const time = performance.now() - start
  await host.end()
  return time
}

/** Measures the start of the client, and for comparison that of an empty page. */
export async function measureStart({ host: ip }: World): Promise<{ client: number; empty: number }> {
  copyFileSync(join(import.meta.dirname, 'emptyHost.mjs'), emptyHost)
  const data = mkdtempSync(join(tmpdir(), 'bench-'))
  const times = { client: [] as number[], empty: [] as number[] }
  for (let run = 0; run < RUNS; run++) {
    times.client.push(await timeStart(practiceHost, join(data, 'client'), ip))
    times.empty.push(await timeStart(emptyHost, join(data, 'empty'), ip))
  }
  rmSync(data, { recursive: true, maxRetries: 5 })
  return { client: median(times.client), empty: median(times.empty) }
}
