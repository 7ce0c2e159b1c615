export interface Size {
  width: number
  height: number
}

export interface Region extends Size {
  startX: number
  startY: number
}

const GAP = 10
/** The tools; their options and colours need more room, on the side that is farther from the region. */
const BAR = 44
const MORE = 86

/**
 * Where the tools lie, and on which side of them the rest opens: below the region, else above it, else inside it. All
 * lengths are in pixels of the picture, of which a dense display has more to each of the page.
 */
export function placeBars(region: Region, picture: Size, barWidth: number, density: number) {
  const [gap, bar, more] = [GAP, BAR, MORE].map((length) => length * density) as [number, number, number]
  const centred = region.startX + (region.width - barWidth) / 2
  const left = Math.max(0, Math.min(centred, picture.width - barWidth))
  const end = region.startY + region.height
  if (end + gap + bar + more <= picture.height) return { left, top: end + gap, side: 1 }
  const above = region.startY - gap - bar
  return { left, top: above >= more ? above : end - gap - bar, side: -1 }
}
