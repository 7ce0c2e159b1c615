/** Milliseconds of work before the page gets to handle input. */
const TURN_MS = 10

/** Runs `work` on thousands of items without freezing the page. */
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

/** Reading the size of a file for the first time blocks the page; later reads are fast. */
export const preloadFileSizes = (files: readonly File[]): Promise<void> => forEachYielding(files, ({ size }) => size)
