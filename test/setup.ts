import { prepareBrowser } from '../dev/browser'
import { buildPractice } from '../dev/build'

/** Once before all files. */
export function setup(): void {
  prepareBrowser()
  buildPractice()
}
