import { DesktopWindowControl } from './DesktopWindowControl'

/** The page's one window control. Loading this module outside the desktop host fails. */
const useWindowControl = new DesktopWindowControl()
export default useWindowControl
