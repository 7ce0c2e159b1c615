import pLimit from 'p-limit'

const LARGE_FILE_BYTES = 10 * 1024 * 1024
/** Browsers open six connections per server: leave some to other requests, and some to small and urgent files. */
const limitLarge = pLimit(2)
const limitSmall = pLimit(2)
const limitUrgent = pLimit(1)

/** Starts an upload when it is its turn. Rejects at once if `signal` aborts before. */
export const limitUploads = <T>(
  { size }: File,
  isUrgent: boolean | undefined,
  signal: AbortSignal,
  start: () => Promise<T>,
): Promise<T> =>
  new Promise((resolve, reject) => {
    signal.throwIfAborted()
    const leave = (): void => reject(signal.reason)
    signal.addEventListener('abort', leave)
    const limitOthers = size > LARGE_FILE_BYTES ? limitLarge : limitSmall
    const limit = isUrgent ? limitUrgent : limitOthers
    limit(() => {
      signal.removeEventListener('abort', leave)
      return start()
    }).then(resolve, reject)
  })
