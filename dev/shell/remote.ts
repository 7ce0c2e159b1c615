import { createRequire } from 'node:module'
import type * as electron from './electron'

/** A function of a test that runs in the host. Its first argument is the host's module 'electron'. */
export interface HostCall {
  call: number
  source: string
  value: unknown
}
export type HostAnswer = { call: number; value: unknown } | { call: number; error: string }

/** Runs functions that the parent process sends, and exits with it. */
export function runForParent(module: typeof electron): void {
  if (!process.send) return
  process.on('disconnect', () => module.app.exit())
  // Without the parent all output fails. The host would log that error, which fails again, without end.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
  process.on('message', async ({ call, source, value }: HostCall) => {
    const answer = await run(source, module, value).then(
      (value) => ({ call, value }),
      (error: unknown) => ({ call, error: String(error) }),
    )
    process.send?.(answer satisfies HostAnswer)
  })
}

async function run(source: string, module: typeof electron, value: unknown): Promise<unknown> {
  // The benchmark is compiled by tsx, which adds calls of the helper `__name` to its functions.
  const compile = new Function('require', '__name', `return (${source})`)
  return compile(createRequire(import.meta.url), (named: unknown) => named)(module, value)
}
