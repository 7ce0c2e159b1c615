/**
 * Of several answers to the same question, the one asked for last counts. `ask` returns the question "may I use mine?",
 * which holds unless a later one has been used already; `drop` turns away everything still under way.
 */
export function createAnswers() {
  let asked = 0
  let used = 0
  return {
    ask(): () => boolean {
      asked += 1
      const own = asked
      return () => {
        if (own <= used) return false
        used = own
        return true
      }
    },
    drop(): void {
      used = asked
    },
  }
}

/** Runs at once; whoever calls meanwhile causes one more run after it, and waits for that. */
export function createMergedRun(run: () => Promise<unknown>): () => Promise<void> {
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

/** The server's notice can be faster than its data: reloads until the key of what was loaded changes. */
export async function reloadUntilChanged(
  reload: () => Promise<void>,
  key: () => string,
  { maxRetries = 3, retryDelayMs = 300 }: RetryOptions = {},
): Promise<void> {
  const before = key()
  for (let tries = 1; tries <= maxRetries; tries += 1) {
    await reload()
    if (key() !== before) return
    if (tries < maxRetries) await new Promise((resolve) => setTimeout(resolve, retryDelayMs))
  }
}

/** Does what it is given one after the other, however quickly it comes. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(work: () => Promise<T>): Promise<T> => {
    const done = last.then(work)
    last = done.catch(() => undefined)
    return done
  }
}
