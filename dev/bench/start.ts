import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { HostProcess } from '../../test/HostProcess'
import { startServerSomewhere } from '../../test/server'
import { buildPractice } from '../build'

const RUNS = 7

/** Milliseconds from the start of the host's process until somebody can type an account name. */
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

const median = (times: number[]): number => Math.round(times.sort((a, b) => a - b)[times.length >> 1] ?? 0)

/** How long a start takes, and how much of it is the client's doing. */
export async function benchStart(): Promise<void> {
  const client = buildPractice()
  const { host: ip, server } = await startServerSomewhere()
  const data = mkdtempSync(join(tmpdir(), 'bench-'))
  const times = { client: [] as number[], empty: [] as number[] }
  for (let run = 0; run < RUNS; run++) {
    times.client.push(await timeStart(client, join(data, 'client'), ip))
    times.empty.push(await timeStart(join(import.meta.dirname, 'emptyHost.mjs'), join(data, 'empty'), ip))
  }
  await server.close()
  rmSync(data, { recursive: true })
  const [whole, empty] = [median(times.client), median(times.empty)]
  console.log(`Start: the sign-in page is usable after ${whole} ms, an empty page in the same shell after ${empty} ms.`)
  console.log(`The client's own share is ${whole - empty} ms.`)
}
