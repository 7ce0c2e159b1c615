let isLeaving = false
globalThis.addEventListener?.('pagehide', () => {
  isLeaving = true
})
globalThis.addEventListener?.('pageshow', () => {
  isLeaving = false
})

/** How many bytes have left, and of how many; a total of 0 is unknown. */
export type OnProgress = (sent: number, total: number) => void

/**
 * Like `fetch`, but a page that is reloaded cuts off its requests, and from that nothing may be concluded: whoever waits
 * for such an answer waits until the page has gone.
 */
export async function fetchWithoutCache(
  address: string,
  init: RequestInit,
  onProgress?: OnProgress,
): Promise<Response> {
  try {
    // The browser's cache lets a request wait for an earlier one of the same address, however long that takes.
    return await (onProgress ? post(address, init, onProgress) : fetch(address, { cache: 'no-store', ...init }))
  } catch (error) {
    return isLeaving ? new Promise(() => {}) : Promise.reject(error)
  }
}

/** `fetch` does not tell how much of a body has left. */
const post = (address: string, { headers, body, signal }: RequestInit, onProgress: OnProgress): Promise<Response> =>
  new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const request = new XMLHttpRequest()
    request.open('POST', address)
    for (const [name, value] of new Headers(headers)) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ loaded, total }) => onProgress(loaded, total)
    request.onload = () => resolve(new Response(request.responseText || null, { status: request.status }))
    request.onerror = () => reject(new TypeError('No answer'))
    request.onabort = () => reject(signal?.reason)
    const abort = (): void => request.abort()
    signal?.addEventListener('abort', abort)
    // The signal lasts longer than thousands of files.
    request.onloadend = () => signal?.removeEventListener('abort', abort)
    request.send(body as FormData)
  })
