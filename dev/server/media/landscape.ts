/*
 * Computes a palette of sky tones, one sun colour and hill tones, then lets `png` ask for the
 * colour number of each pixel. Nothing is random, so the same size and number give the same
 * picture.
 */
import { type Colour, png } from './png'

const skyTones = 64
const hillTones = 5

const mix = (from: Colour, to: Colour, part: number): Colour => [
  Math.round(from[0] + (to[0] - from[0]) * part),
  Math.round(from[1] + (to[1] - from[1]) * part),
  Math.round(from[2] + (to[2] - from[2]) * part),
]

const moods: { top: Colour; horizon: Colour; sun: Colour; far: Colour; near: Colour }[] = [
  { top: [64, 118, 178], horizon: [214, 232, 240], sun: [255, 250, 225], far: [142, 174, 190], near: [36, 74, 66] },
  { top: [58, 52, 98], horizon: [250, 170, 120], sun: [255, 226, 160], far: [150, 98, 122], near: [38, 30, 58] },
  { top: [120, 170, 200], horizon: [250, 240, 214], sun: [255, 255, 255], far: [176, 196, 160], near: [70, 104, 62] },
  { top: [18, 26, 56], horizon: [86, 110, 156], sun: [236, 240, 250], far: [54, 72, 112], near: [10, 16, 34] },
]

/** Draws hills under a sky in any size. Each `number` gives another picture. */
export function landscape(width: number, height: number, number: number) {
  // The moods repeat after four numbers, but the sun and the ridges still move: 5 has the colours
  // of 1.
  const { top, horizon, sun, far, near } = moods[number % moods.length] ?? (moods[0] as (typeof moods)[number])
  const sky = Array.from({ length: skyTones }, (_, tone) => mix(top, horizon, tone / (skyTones - 1)))
  const hills = Array.from({ length: hillTones }, (_, tone) => mix(far, near, tone / (hillTones - 1)))
  const size = Math.min(width, height)
  const radius = size * 0.08
  // Keeps the sun between a quarter and three quarters of the width: number 2 gives 0.25 + 0.24 =
  // 0.49.
  const sunX = width * (0.25 + ((number * 0.37) % 0.5))
  const sunY = height * 0.3
  const ridges = hills.map((_, hill) =>
    Float64Array.from({ length: width }, (_, x) => {
      const along = (x / size) * (2 + hill * 0.7) + number * 1.7 + hill * 2.1
      return height * (0.52 + hill * 0.1) + size * (0.07 * Math.sin(along) + 0.03 * Math.sin(along * 2.7))
    }),
  )
  const skyline = height * 0.6
  return png(width, height, [...sky, sun, ...hills], (x, y) => {
    // Goes from the nearest hill to the farthest, so the first hit hides what lies behind. Hills
    // have the indices 65 to 69, after the sun at 64.
    for (let hill = hillTones - 1; hill >= 0; hill--) if (y >= (ridges[hill]?.[x] ?? 0)) return skyTones + 1 + hill
    if (Math.abs(x - sunX) < radius && (x - sunX) ** 2 + (y - sunY) ** 2 < radius ** 2) return skyTones
    // Without the cap, sky below the skyline would get the index of the sun.
    return Math.min(skyTones - 1, Math.floor((y / skyline) * skyTones))
  })
}
