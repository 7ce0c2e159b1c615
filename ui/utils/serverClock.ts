/** Milliseconds by which this machine's clock is ahead of the server's. */
let clockOffset = 0

/** `now` is a timestamp that the server has just created. */
export const syncServerClock = (now: number): void => {
  clockOffset = Date.now() - now
}

export const serverTime = (): number => Date.now() - clockOffset
