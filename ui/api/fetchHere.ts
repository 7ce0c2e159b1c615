let isLeaving = false
globalThis.addEventListener?.('pagehide', () => {
  isLeaving = true
})
globalThis.addEventListener?.('pageshow', () => {
  isLeaving = false
})

/**
 * Like `fetch`, but a page that is reloaded cuts off its requests, and from that nothing may be concluded: whoever waits
 * for such an answer waits until the page has gone.
 */
export async function fetchHere(address: string, init: RequestInit): Promise<Response> {
  try {
    return await fetch(address, init)
  } catch (error) {
    return isLeaving ? new Promise(() => {}) : Promise.reject(error)
  }
}
