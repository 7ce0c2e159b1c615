/** Pixels of a length in rem: with a larger text size rows that are placed by their height must be higher as well. */
export const remToPx = (rem: number): number =>
  rem * Number.parseFloat(getComputedStyle(document.documentElement).fontSize)
