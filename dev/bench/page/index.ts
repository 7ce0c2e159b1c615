import { openBareList } from './bareList'
import { timeBurst, watchFlood } from './flood'
import { scrollThrough, timeToSee, watchFrames } from './frames'

/** What the client's page is asked to do and to tell. */
const tools = { openBareList, scrollThrough, timeBurst, timeToSee, watchFlood, watchFrames }

declare global {
  var bench: typeof tools
}
globalThis.bench = tools
