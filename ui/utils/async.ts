import pLimit from 'p-limit'

/**
 * Of several requests for the same thing only the latest response counts. `start` returns a function to call when the
 * response is there: it returns false if the response of a later request has been used already, or after `cancel`.
 */
export function createLatestGuard() {
  let started = 0
  let used = 0
  return {
    start(): () => boolean {
      started += 1
      const requestId = started
      return () => {
        if (requestId <= used) return false
        used = requestId
        return true
      }
    },
    cancel(): void {
      used = started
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
    if (tries < maxRetries) await new Promise((resolve) => setTimeout(resolve, retryDelayMs))
  }
}

/** Runs async functions one after another, in the order of the calls. */
export const createSerialQueue = () => pLimit(1)
