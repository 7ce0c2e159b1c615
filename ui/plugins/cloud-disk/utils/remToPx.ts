/** Converts rem to pixels, for lists that position rows by a height that grows with the text size. */
export const remToPx = (rem: number): number =>
  rem * Number.parseFloat(getComputedStyle(document.documentElement).fontSize)
