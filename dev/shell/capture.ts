import type { SourcesOptions } from 'electron'
import { BrowserWindow } from './BrowserWindow'
import { drawDisplay } from './drawDisplay'
import { nativeImage } from './image'
import { screen } from './screen'

/** Captures the client's windows and the fake displays. Windows of other programs are not included. */
export const desktopCapturer = {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }: SourcesOptions) {
    const windows = BrowserWindow.getAllWindows().filter((window) => window.isVisible() && !window.isMinimized())
    const areas = windows.map((window) => window.getBounds())
    const screens = screen.getAllDisplays().map((display) => ({
      id: `screen:${display.id}:0`,
      name: `Screen ${display.id}`,
      display_id: String(display.id),
      appIcon: null,
      // Drawn when it is read: callers mostly need only one of the displays.
      get thumbnail() {
        return nativeImage.createFromBuffer(drawDisplay(display, areas, thumbnailSize))
      },
    }))
    const wanted = types.includes('window') ? windows : []
    const shown = wanted.map(async ({ id, webContents }) => ({
      id: `window:${id}:0`,
      name: `Window ${id}`,
      display_id: '',
      appIcon: null,
      thumbnail: nativeImage.createFromBuffer(await webContents.draw(thumbnailSize)),
    }))
    return [...(types.includes('screen') ? screens : []), ...(await Promise.all(shown))]
  },
}
