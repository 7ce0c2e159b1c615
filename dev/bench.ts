import { benchStart } from './bench/start'
import { prepareBrowser } from './browser'

prepareBrowser()
await benchStart()
