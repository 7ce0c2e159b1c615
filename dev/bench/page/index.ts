import { openBareList } from './bareList'
import { timeBurst, watchFlood } from './flood'
import { scrollThrough, timeToSee, watchFrames } from './frames'

/** The functions that the benchmark calls in the client's page. */
const tools = { openBareList, scrollThrough, timeBurst, timeToSee, watchFlood, watchFrames }

declare global {
  var bench: typeof tools
}
globalThis.bench = tools
