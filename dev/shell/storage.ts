import type { Session } from './protocol'

let waiting = process.env.CLIENT_STORAGE

/** Fills the local storage of the client's first page, for example with a server address and a sign-in. */
export async function fillStorage(session: Session, load: () => Promise<void>): Promise<void> {
  if (!waiting) return load()
  // Fill it just before the page's modules run: by then the script in the page's head has waited until it can be used.
  const source = `document.addEventListener('readystatechange', () => Object.assign(localStorage, ${waiting}), { once: true })`
  waiting = undefined
  const { identifier } = await session.send('Page.addScriptToEvaluateOnNewDocument', { source })
  await load()
  await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier })
}
