import { type Display, desktopCapturer, screen } from 'electron'
import type { CaptureScreenSource } from '../../bridge/records'
import { imageAddress } from '../captureSources'

/** Wayland doesn't reveal the pointer's position: there it is always the first display. */
export const displayUnderPointer = (): Display => screen.getDisplayNearestPoint(screen.getCursorScreenPoint())

/** Returns the display's size in physical pixels. A screenshot of any other size would be scaled and blurred. */
export const getOptimalScreenSize = ({ size, scaleFactor }: Display): { width: number; height: number } => ({
  width: pixelsAlong(size.width, scaleFactor),
  height: pixelsAlong(size.height, scaleFactor),
})

/** `length` was rounded if the scale is fractional: finds the even number of pixels that it came from. */
function pixelsAlong(length: number, scale: number): number {
  const pixels = length * scale
  if (Number.isInteger(scale)) return pixels
  const round = [8, 2].map((step) => Math.round(pixels / step) * step)
  return round.find((candidate) => Math.abs(candidate - pixels) < scale) ?? Math.round(pixels)
}

/** Returns true under Wayland, where the system asks which screen to capture and the user may cancel. */
export const canUserCancel = (): boolean => process.env.XDG_SESSION_TYPE === 'wayland'

/** Takes a screenshot of the display. */
export async function readScreen(display: Display): Promise<CaptureScreenSource> {
  const sources = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize: getOptimalScreenSize(display) })
  // Some systems don't give the display of a source, but list both in the same order.
  const place = screen.getAllDisplays().findIndex(({ id }) => id === display.id)
  const source = sources.find(({ display_id }) => display_id === String(display.id)) ?? sources[place] ?? sources[0]
  if (!source) throw new Error('There is no screen to capture')
  const { id, name, display_id, thumbnail } = source
  return { id, name, display_id, appIcon: null, thumbnail: imageAddress(thumbnail) || null }
}
