/** The palette for text and background colours. */
export const MAIL_COLORS: readonly string[] = [
  ...['#000000', '#e60000', '#ff9900', '#ffff00', '#008a00', '#0066cc', '#9933ff'],
  ...['#ffffff', '#facccc', '#ffebcc', '#ffffcc', '#cce8cc', '#cce0f5', '#ebd6ff'],
  ...['#bbbbbb', '#f06666', '#ffc266', '#ffff66', '#66b966', '#66a3e0', '#c285ff'],
  ...['#888888', '#a10000', '#b26b00', '#b2b200', '#006100', '#0047b2', '#6b24b2'],
  ...['#444444', '#5c0000', '#663d00', '#666600', '#003700', '#002966', '#3d1466'],
]

/**
 * Colours are sent as classes, because readers remove all styles from a mail. The dark theme limits the lightness of
 * text and background, so that colours chosen on a white page stay legible.
 */
export const MAIL_COLORS_CSS = MAIL_COLORS.map(
  (color) => `
    .ql-color-\\${color} { color: light-dark(${color}, oklch(from ${color} max(l, 0.75) c h)) }
    .ql-bg-\\${color} { background-color: light-dark(${color}, oklch(from ${color} min(l, 0.35) c h)) }`,
).join('')
