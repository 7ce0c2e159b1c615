import type { Session } from './protocol'

let waiting = process.env.CLIENT_STORAGE

/** A client can be started as one that already knows its server and its user: its first page finds that stored. */
export async function layStorage(session: Session, load: () => Promise<void>): Promise<void> {
  if (!waiting) return load()
  const source = `Object.assign(localStorage, ${waiting})`
  waiting = undefined
  const { identifier } = await session.send('Page.addScriptToEvaluateOnNewDocument', { source })
  await load()
  await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier })
}
