export interface Size {
  width: number
  height: number
}

export interface Region extends Size {
  startX: number
  startY: number
}

const GAP = 10
/** Height of the toolbar. */
const BAR = 44
/** Height of the options, which open on the toolbar's far side from the region. */
const OPTIONS = 86

/**
 * Places the toolbar below the region, or else above it, or else inside it. `side` says where the options open: 1 below the
 * toolbar, -1 above it. All lengths are in image pixels; `density` is their number per CSS pixel.
 */
export function placeBars(region: Region, picture: Size, barWidth: number, density: number) {
  const [gap, bar, options] = [GAP, BAR, OPTIONS].map((length) => length * density) as [number, number, number]
  const centred = region.startX + (region.width - barWidth) / 2
  const left = Math.max(0, Math.min(centred, picture.width - barWidth))
  const end = region.startY + region.height
  if (end + gap + bar + options <= picture.height) return { left, top: end + gap, side: 1 }
  const above = region.startY - gap - bar
  return { left, top: above >= options ? above : end - gap - bar, side: -1 }
}
