import { type Display, desktopCapturer, screen } from 'electron'
import type { CaptureScreenSource } from '../../bridge/records'
import { imageAddress } from '../captureSources'

/** Under Wayland, which tells no pointer position, it is the first one. */
export const displayUnderPointer = (): Display => screen.getDisplayNearestPoint(screen.getCursorScreenPoint())

/** The pixels that a display really has. A picture of any other size would be scaled, and blurred by that. */
export const getOptimalScreenSize = ({ size, scaleFactor }: Display): { width: number; height: number } => ({
  width: pixelsAlong(size.width, scaleFactor),
  height: pixelsAlong(size.height, scaleFactor),
})

/** With a broken scale the system has rounded the length; displays are made with round numbers of pixels. */
function pixelsAlong(length: number, scale: number): number {
  const pixels = length * scale
  if (Number.isInteger(scale)) return pixels
  const round = [8, 2].map((step) => Math.round(pixels / step) * step)
  return round.find((candidate) => Math.abs(candidate - pixels) < scale) ?? Math.round(pixels)
}

/** Under Wayland the system itself asks which screen to share; whoever declines has ended the capture. */
export const isUserAsked = (): boolean => process.env.XDG_SESSION_TYPE === 'wayland'

/** What the display shows now. */
export async function readScreen(display: Display): Promise<CaptureScreenSource> {
  const sources = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize: getOptimalScreenSize(display) })
  // Not every system names the display of a source; all list both in the same order.
  const place = screen.getAllDisplays().findIndex(({ id }) => id === display.id)
  const source = sources.find(({ display_id }) => display_id === String(display.id)) ?? sources[place] ?? sources[0]
  if (!source) throw new Error('There is no screen to capture')
  const { id, name, display_id, thumbnail } = source
  return { id, name, display_id, appIcon: null, thumbnail: imageAddress(thumbnail) || null }
}
