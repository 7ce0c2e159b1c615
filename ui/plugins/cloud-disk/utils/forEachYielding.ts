/** Milliseconds that the page may be kept from anything else. */
const TURN_MS = 10

/** Goes through thousands of things, and lets the page do its work in between. */
export async function forEachYielding<T>(items: readonly T[], work: (item: T) => unknown): Promise<void> {
  let end = performance.now() + TURN_MS
  for (const item of items) {
    if (performance.now() > end) {
      await new Promise((resolve) => setTimeout(resolve))
      end = performance.now() + TURN_MS
    }
    work(item)
  }
}

/** The page waits for the disk when a file is first asked for its size. Afterwards it is known. */
export const preloadFileSizes = (files: readonly File[]): Promise<void> => forEachYielding(files, ({ size }) => size)
