import { createSanitizeOptions, htmlSanitizer } from './sanitize'

const PARAGRAPHS = 'p blockquote pre table ul ol h1 h2 h3 h4 h5 h6'.split(' ')
const LINES = 'div section article li tr dt dd'.split(' ')
const CELLS = ['td', 'th']

const SOURCE_OPTIONS = createSanitizeOptions(
  ['img', 'br', 'span', ...PARAGRAPHS, ...LINES, ...CELLS, 'tbody'],
  ['src', 'alt', 'style'],
)
const RESULT_OPTIONS = createSanitizeOptions(['img'], ['src', 'alt'])

/** How many line breaks keep an element apart from what stands around it; none is a blank. */
const GAPS: ReadonlyMap<string, number> = new Map([
  ...PARAGRAPHS.map((name) => [name, 2] as const),
  ...LINES.map((name) => [name, 1] as const),
  ...CELLS.map((name) => [name, 0] as const),
])

/** Browsers copy the style of a text along, and with it whether its line breaks count. */
const KEEPS_LINES = 'pre, [style*="white-space: pre"]'

/** A page's source may be wrapped anywhere; blanks stay, since code is copied too. */
function unwrap(text: Text, isLineStart: boolean): string {
  if (text.parentElement?.closest(KEEPS_LINES)) return text.data
  return text.data.replace(/(?<!\s)\s*\n\s*/g, (_, index) => (index === 0 && isLineStart ? '' : ' '))
}

type Piece = string | number

/** Follows the page that was copied: there, only elements break a line. Numbers are gaps. */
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

/** Gaps only stand between texts: a copied word must not break the sentence that it is put into. */
function join(pieces: readonly Piece[]): string {
  let text = ''
  let gap = -1
  for (const piece of pieces) {
    if (typeof piece === 'number') {
      gap = Math.max(gap, piece)
      continue
    }
    if (text && gap === 0) text += ' '
    // A line break at the end of an element is part of its gap.
    else if (text && gap > 0) text += '\n'.repeat(text.endsWith('\n') ? gap - 1 : gap)
    text += piece
    gap = -1
  }
  return text
}

/** Of pasted HTML its text in lines, and its pictures. */
export function cleanHtml(html: string): string {
  const body = htmlSanitizer.sanitize(html.trim(), { ...SOURCE_OPTIONS, RETURN_DOM: true })
  if (!body) return ''
  const text = join(read(body))
    .replace(/(?<! ) +\n/g, '\n')
    .replace(/\n{2,}/g, '\n\n')
  return htmlSanitizer.sanitize(text, RESULT_OPTIONS)
}
