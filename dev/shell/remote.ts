import type * as electron from './electron'

/** A test's function, which runs in the host with the host's own 'electron'. */
export interface HostCall {
  call: number
  source: string
  value: unknown
}
export type HostAnswer = { call: number; value: unknown } | { call: number; error: string }

/** Who started the host over a channel may run functions in it, and takes it along when it ends. */
export function obeyParent(module: typeof electron): void {
  if (!process.send) return
  process.on('disconnect', () => module.app.exit())
  // What is still printed then reaches nobody, and a host that prints its errors would never stop.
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
  // biome-ignore lint/security/noGlobalEval: the function comes from the developer's own test
  return eval(`(${source})`)(module, value)
}
