/** By how much this machine's clock is ahead of the server's. */
let clockOffset = 0

/** Call it with a time that the server has just given. */
export const syncServerClock = (now: number): void => {
  clockOffset = Date.now() - now
}

export const serverTime = (): number => Date.now() - clockOffset
