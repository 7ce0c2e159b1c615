import type { Display as ElectronDisplay, Point, Rectangle } from 'electron'

export type Display = Pick<ElectronDisplay, 'id' | 'bounds' | 'size' | 'scaleFactor'>

const display = (id: number, bounds: Rectangle, scaleFactor: number): Display => ({
  id,
  bounds,
  size: bounds,
  scaleFactor,
})
const primary = display(1, { x: 0, y: 0, width: 1920, height: 1080 }, 1)
const displays = [
  primary,
  display(2, { x: 1920, y: 0, width: 1280, height: 800 }, 2),
  display(3, { x: 0, y: 1080, width: 1280, height: 800 }, 1.5),
]

const contains = ({ x, y, width, height }: Rectangle, point: Point): boolean =>
  point.x >= x && point.x < x + width && point.y >= y && point.y < y + height

/** Three displays with the scales 1, 2 and 1.5. Tests can move the pointer. */
export const screen = {
  pointer: { x: 960, y: 540 },
  getCursorScreenPoint: (): Point => screen.pointer,
  getAllDisplays: (): Display[] => displays,
  getPrimaryDisplay: (): Display => primary,
  getDisplayNearestPoint: (point: Point): Display => displays.find(({ bounds }) => contains(bounds, point)) ?? primary,
}

/** Gives a headless browser these displays. It expects positions in scaled pixels, but sizes in physical ones. */
export const screenSwitch = `--screen-info=${displays
  .map(({ bounds: { x, y, width, height }, scaleFactor }) => {
    const size = `${width * scaleFactor}x${height * scaleFactor}`
    return `{${x},${y} ${size} devicePixelRatio=${scaleFactor}}`
  })
  .join('')}`
