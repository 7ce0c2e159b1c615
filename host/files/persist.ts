import { setTimeout as pause } from 'node:timers/promises'

const ATTEMPTS = 5
const PAUSE_MS = 200

/** Takes a step on the disk again when it fails: a virus scanner or a backup may hold a file for a moment. */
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
