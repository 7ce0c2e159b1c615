/** Milliseconds by which this machine's clock was ahead of the server's when the server last told its time. */
let clockOffset = 0

/** The start of the page by the current clock: it changes when the clock is set. A sleep of the system changes it, too. */
const startByClock = (): number => Date.now() - performance.now()
let startAtSync = startByClock()

/** Clocks that are adjusted gradually differ by less. */
const LEAST_CHANGE_MS = 1000

/** `now` is a timestamp that the server has just created. */
export const syncServerClock = (now: number): void => {
  clockOffset = Date.now() - now
  startAtSync = startByClock()
}

/** The date of a response is rounded to seconds, and may be some seconds old. */
const LEAST_ERROR_MS = 60_000

/** Call it with the date of each response: it corrects a clock that is clearly wrong, before any message is sent. */
export const checkServerClock = (responseDate: number): void => {
  if (Math.abs(serverTime() - responseDate) > LEAST_ERROR_MS) syncServerClock(responseDate)
}

/** The server's current time. A clock that was set since the server last told its time is taken to be right. */
export const serverTime = (): number =>
  Date.now() - (Math.abs(startByClock() - startAtSync) < LEAST_CHANGE_MS ? clockOffset : 0)
