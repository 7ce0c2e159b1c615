import type { Rectangle, Size } from 'electron'
import { type Colour, png } from '../server/media/png'
import type { Display } from './screen'

const COLOURS = 255
const WINDOW = COLOURS
const palette: Colour[] = Array.from({ length: COLOURS }, (_, number) => [
  (number * 97) % 256,
  (number * 59) % 256,
  number,
])
palette[WINDOW] = [255, 255, 255]

const numberAt = (display: number, x: number, y: number): number => (x * 7 + y * 61 + display * 127) % COLOURS

/** Neighbouring pixels and displays differ in colour, so that tests notice a scaled or shifted screenshot. */
export const colourAt = (display: number, x: number, y: number): Colour | undefined => palette[numberAt(display, x, y)]

/** Draws a display's pattern with its windows as white areas, scaled to fit into `room`. */
export function drawDisplay({ id, bounds, scaleFactor }: Display, windows: readonly Rectangle[], room: Size): Buffer {
  const scale = Math.min(room.width / (bounds.width * scaleFactor), room.height / (bounds.height * scaleFactor))
  const areas = windows.map(({ x, y, width, height }) => ({
    left: (x - bounds.x) * scaleFactor,
    top: (y - bounds.y) * scaleFactor,
    right: (x - bounds.x + width) * scaleFactor,
    bottom: (y - bounds.y + height) * scaleFactor,
  }))
  const drawn = (length: number): number => Math.round(length * scaleFactor * scale)
  return png(drawn(bounds.width), drawn(bounds.height), palette, (column, row) => {
    const x = Math.floor(column / scale)
    const y = Math.floor(row / scale)
    const isWindow = areas.some((area) => x >= area.left && x < area.right && y >= area.top && y < area.bottom)
    return isWindow ? WINDOW : numberAt(id, x, y)
  })
}
