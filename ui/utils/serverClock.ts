/** By how much this machine's clock is ahead of the server's. */
let lead = 0

/** Call it with a time that the server has just given. */
export const followServerClock = (now: number): void => {
  lead = Date.now() - now
}

export const serverTime = (): number => Date.now() - lead
