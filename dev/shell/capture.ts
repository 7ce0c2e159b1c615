import type { Size, SourcesOptions } from 'electron'
import { BrowserWindow } from './BrowserWindow'
import { type NativeImage, nativeImage } from './image'

const pictureOf = async (window: BrowserWindow | undefined, size: Size): Promise<NativeImage> =>
  window ? nativeImage.createFromBuffer(await window.webContents.draw(size)) : nativeImage.createEmpty()

/** Other programs stay unseen: the screen shows what the client's foremost window does. */
export const desktopCapturer = {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }: SourcesOptions) {
    const windows = BrowserWindow.getAllWindows().filter((window) => window.isVisible() && !window.isMinimized())
    const screen = {
      id: 'screen:0:0',
      name: 'Entire screen',
      display_id: '0',
      window: windows.find((window) => window.isFocused()) ?? windows[0],
    }
    const shown = windows.map((window) => ({
      id: `window:${window.id}:0`,
      name: `Window ${window.id}`,
      display_id: '',
      window,
    }))
    const sources = [...(types.includes('screen') ? [screen] : []), ...(types.includes('window') ? shown : [])]
    // A window that is drawn twice at once keeps the size of its picture.
    const drawn = []
    for (const { window, ...source } of sources)
      drawn.push({ ...source, appIcon: null, thumbnail: await pictureOf(window, thumbnailSize) })
    return drawn
  },
}
