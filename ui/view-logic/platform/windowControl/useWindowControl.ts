import { DesktopWindowControl } from './DesktopWindowControl'
import type { IWindowControl } from './IWindowControl'
import { WebWindowControl } from './WebWindowControl'

/** The page's one window control; a build holds only its own. That of the desktop can't be made outside the host. */
const useWindowControl: IWindowControl =
  import.meta.env.VITE_TYPE === 'WEB' ? new WebWindowControl() : new DesktopWindowControl()
export default useWindowControl
