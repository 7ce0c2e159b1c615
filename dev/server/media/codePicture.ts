/*
 * Turns an id into a PNG with three corner squares and a pattern of cells taken from the SHA-512
 * hash of the id. The same id gives the same picture.
 */
import { createHash } from 'node:crypto'
import { png } from './png'

const cells = 25
const cell = 8
const quiet = 4

/**
 * In a square of 7 by 7, the outer ring and the inner 3 by 3 are dark; the ring between them is
 * light.
 */
const eye = (x: number, y: number) => {
  const ring = Math.max(Math.abs(x - 3), Math.abs(y - 3))
  return ring === 3 || ring <= 1
}

/** Draws a picture that only looks like a QR code: no phone can reach this server. `server.control` scans it instead. */
export function codePicture(id: string) {
  const bits = createHash('sha512').update(id).digest()
  const isDark = (x: number, y: number) => {
    for (const [left, top] of [
      [0, 0],
      [cells - 7, 0],
      [0, cells - 7],
    ] as const)
      if (x >= left - 1 && x <= left + 7 && y >= top - 1 && y <= top + 7)
        return x >= left && x < left + 7 && y >= top && y < top + 7 && eye(x - left, y - top)
    // Picks one of the 512 hash bits: cell (10, 10) gives 560 % 512 = 48, bit 0 of byte 6.
    const place = (x * 31 + y * cells) % 512
    return ((bits[place >> 3] ?? 0) >> (place & 7)) % 2 === 1
  }
  const size = (cells + quiet * 2) * cell
  return png(
    size,
    size,
    [
      [255, 255, 255],
      [20, 24, 32],
    ],
    (x, y) => {
      const [column, row] = [Math.floor(x / cell) - quiet, Math.floor(y / cell) - quiet]
      const inside = column >= 0 && row >= 0 && column < cells && row < cells
      return inside && isDark(column, row) ? 1 : 0
    },
  )
}
