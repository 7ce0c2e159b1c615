import { promiseTimeout } from '@vueuse/core'
import pLimit from 'p-limit'
import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * Tells whether a response may still be used: `start` returns a function that is true until the response of a later
 * request has been used, `cancel` was called, or the component that made the guard has unmounted.
 */
export function createLatestGuard() {
  let started = 0
  let used = 0
  let isDisposed = false
  if (getCurrentScope())
    onScopeDispose(() => {
      isDisposed = true
    })
  return {
    start(): () => boolean {
      started += 1
      const requestId = started
      return () => {
        if (isDisposed || requestId < used) return false
        used = requestId
        return true
      }
    },
    cancel(): void {
      used = started + 1
    },
  }
}

/** Starts `run` at once. Calls during a run share one more run after it. */
export function coalesce(run: () => Promise<unknown>): () => Promise<void> {
  let running: Promise<void> | undefined
  let again = false
  const work = async (): Promise<void> => {
    try {
      do {
        again = false
        await run()
      } while (again)
    } finally {
      running = undefined
    }
  }
  return () => {
    again = true
    running ??= work()
    return running
  }
}

export interface RetryOptions {
  maxRetries?: number
  retryDelayMs?: number
}

/** The server may announce a change before it can be read: reloads until `key` changes. */
export async function reloadUntilChanged(
  reload: () => Promise<void>,
  key: () => string,
  { maxRetries = 3, retryDelayMs = 300 }: RetryOptions = {},
): Promise<void> {
  const previous = key()
  for (let tries = 1; tries <= maxRetries; tries += 1) {
    await reload()
    if (key() !== previous) return
    if (tries < maxRetries) await promiseTimeout(retryDelayMs)
  }
}

/** Runs async functions one after another, in the order of the calls. */
export const createSerialQueue = () => pLimit(1)

/** Rejects if `signal` aborts before `promise` settles, for example when the user leaves a meeting during a request. */
export async function abortable<T>(promise: Promise<T>, signal: AbortSignal): Promise<T> {
  try {
    return await promise
  } finally {
    signal.throwIfAborted()
  }
}

/** Resolves when the browser has painted the current state of the page. */
export const nextPaint = (): Promise<void> => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
