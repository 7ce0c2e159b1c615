/** A window or screen that a page may capture. The images are data URLs, or empty when there is none. */
export interface DesktopSourceInfo {
  id: string
  name: string
  displayId: string
  appIcon: string
  thumbnail: string
}

/** The screen that is being captured. `thumbnail` is null when it couldn't be read. */
export interface CaptureScreenSource {
  id: string
  name: string
  display_id: string
  appIcon: null
  thumbnail: string | null
}
