import { setTimeout as pause } from 'node:timers/promises'

const ATTEMPTS = 5
const PAUSE_MS = 200

/** Retries a file operation that fails: a virus scanner or a backup may lock a file for a moment. */
export async function persist<Result>(step: () => Result | Promise<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await step()
    } catch (error) {
      if (attempt === ATTEMPTS) throw error
      await pause(PAUSE_MS)
    }
  }
}
