import { DesktopWindowControl } from './DesktopWindowControl'
import type { IWindowControl } from './IWindowControl'
import { WebWindowControl } from './WebWindowControl'

/** The page's only window control. The build type decides which one the bundle contains. */
const useWindowControl: IWindowControl =
  import.meta.env.VITE_TYPE === 'WEB' ? new WebWindowControl() : new DesktopWindowControl()
export default useWindowControl
