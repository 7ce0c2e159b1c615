let isLeaving = false
globalThis.addEventListener?.('pagehide', () => {
  isLeaving = true
})
globalThis.addEventListener?.('pageshow', () => {
  isLeaving = false
})

/** Reports the sent bytes; a `total` of 0 is unknown. */
export type OnProgress = (sent: number, total: number) => void

/**
 * `fetch` without the browser cache. A reload aborts all requests: such a request stays pending instead of failing, or the
 * page would show an error or sign out while it unloads.
 */
export async function fetchWithoutCache(
  address: string,
  init: RequestInit,
  onProgress?: OnProgress,
): Promise<Response> {
  try {
    // With the cache a request waits for an earlier one to the same address.
    // A request that begins while the page closes must outlive it, such as the one that stops a recording.
    const wholeInit: RequestInit = { cache: 'no-store', keepalive: isLeaving, ...init }
    return await (onProgress ? post(address, init, onProgress) : fetch(address, wholeInit))
  } catch (error) {
    return isLeaving ? new Promise(() => {}) : Promise.reject(error)
  }
}

/** Uses XMLHttpRequest, as `fetch` reports no upload progress. */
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
    // The session's signal outlives thousands of uploads: don't leave listeners on it.
    request.onloadend = () => signal?.removeEventListener('abort', abort)
    request.send(body as FormData)
  })
