import { createSanitizeOptions, htmlSanitizer } from './sanitize'

const PARAGRAPHS = 'p blockquote pre table ul ol h1 h2 h3 h4 h5 h6'.split(' ')
const LINES = 'div section article li tr dt dd'.split(' ')
const CELLS = ['td', 'th']

const SOURCE_OPTIONS = createSanitizeOptions(
  ['img', 'br', 'span', ...PARAGRAPHS, ...LINES, ...CELLS, 'tbody'],
  ['src', 'alt', 'style'],
)
const RESULT_OPTIONS = createSanitizeOptions(['img'], ['src', 'alt'])

/** The line breaks before and after each element; 0 stands for a blank. */
const GAPS: ReadonlyMap<string, number> = new Map([
  ...PARAGRAPHS.map((name) => [name, 2] as const),
  ...LINES.map((name) => [name, 1] as const),
  ...CELLS.map((name) => [name, 0] as const),
])

/** Line breaks inside these elements are kept. Browsers copy the computed style as an attribute. */
const KEEPS_LINES = 'pre, [style*="white-space: pre"]'

/** Removes line breaks of the HTML source. Other blanks stay: the text may be code. */
function unwrap(text: Text, isLineStart: boolean): string {
  if (text.parentElement?.closest(KEEPS_LINES)) return text.data
  return text.data.replace(/(?<!\s)\s*\n\s*/g, (_, index) => (index === 0 && isLineStart ? '' : ' '))
}

type Piece = string | number

/** Flattens the copied page into texts and gaps (numbers of line breaks). */
function read(parent: Node, pieces: Piece[] = []): Piece[] {
  for (const node of parent.childNodes) {
    if (node instanceof Text) {
      const before = pieces.at(-1) ?? 0
      const text = unwrap(node, typeof before === 'number' || before.endsWith('\n'))
      if (text) pieces.push(text.replace(/&/g, '&amp;').replace(/</g, '&lt;'))
    } else if (node instanceof HTMLImageElement) {
      pieces.push(node.outerHTML)
    } else if (node instanceof HTMLBRElement) {
      pieces.push('\n')
    } else {
      const gap = GAPS.get(node.nodeName.toLowerCase())
      if (gap !== undefined) pieces.push(gap)
      read(node, pieces)
      if (gap !== undefined) pieces.push(gap)
    }
  }
  return pieces
}

/**
 * Joins the pieces. Gaps at the start and end are dropped: a copied word must not break the sentence it is pasted into.
 */
function join(pieces: readonly Piece[]): string {
  let text = ''
  let gap = -1
  for (const piece of pieces) {
    if (typeof piece === 'number') {
      gap = Math.max(gap, piece)
      continue
    }
    if (text && gap === 0) text += ' '
    // A line break at the end of an element counts as part of the gap.
    else if (text && gap > 0) text += '\n'.repeat(text.endsWith('\n') ? gap - 1 : gap)
    text += piece
    gap = -1
  }
  return text
}

/** Reduces pasted HTML to lines of text and images. */
export function cleanHtml(html: string): string {
  const body = htmlSanitizer.sanitize(html.trim(), { ...SOURCE_OPTIONS, RETURN_DOM: true })
  if (!body) return ''
  const text = join(read(body))
    .replace(/(?<! ) +\n/g, '\n')
    .replace(/\n{2,}/g, '\n\n')
  return htmlSanitizer.sanitize(text, RESULT_OPTIONS)
}
