import type { Session } from './protocol'

let waiting = process.env.CLIENT_STORAGE

/** A client can be started as one that already knows its server and its user: its first page finds that stored. */
export async function layStorage(session: Session, load: () => Promise<void>): Promise<void> {
  if (!waiting) return load()
  // Just ahead of the page's modules. What touches the storage of a page that is still being set up can get one that
  // nobody else sees, and all that the page stores later is lost with it.
  const source = `document.addEventListener('readystatechange', () => Object.assign(localStorage, ${waiting}), { once: true })`
  waiting = undefined
  const { identifier } = await session.send('Page.addScriptToEvaluateOnNewDocument', { source })
  await load()
  await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier })
}
