/** A window or screen that a page may capture; texts are empty where there is nothing to show. */
export interface DesktopSourceInfo {
  id: string
  name: string
  displayId: string
  appIcon: string
  thumbnail: string
}

/** The screen under the pointer, as the capture pages get it; without a thumbnail when it could not be read. */
export interface CaptureScreenSource {
  id: string
  name: string
  display_id: string
  appIcon: null
  thumbnail: string | null
}
