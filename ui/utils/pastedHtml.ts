import { createSanitizeOptions, htmlSanitizer } from './sanitize'

const PARAGRAPHS = 'p div section article blockquote pre table ul ol h1 h2 h3 h4 h5 h6'.split(' ')
const LINES = ['li', 'tr', 'dt', 'dd']
const CELLS = ['td', 'th']

const SOURCE_OPTIONS = createSanitizeOptions(
  ['img', 'br', 'span', ...PARAGRAPHS, ...LINES, ...CELLS, 'tbody'],
  ['src', 'alt', 'style'],
)
const RESULT_OPTIONS = createSanitizeOptions(['img'], ['src', 'alt'])

/** What an element ends with when only text is left of it. */
const ENDS: ReadonlyMap<string, string> = new Map([
  ...PARAGRAPHS.map((name) => [name, '\n\n'] as const),
  ...LINES.map((name) => [name, '\n'] as const),
  ...CELLS.map((name) => [name, ' '] as const),
])

/** Browsers copy the style of a text along, and with it whether its line breaks count. */
const KEEPS_LINES = 'pre, [style*="white-space: pre"]'

/** A page's source may be wrapped anywhere; blanks stay, since code is copied too. */
function unwrap(text: Text, isLineStart: boolean): string {
  if (text.parentElement?.closest(KEEPS_LINES)) return text.data
  return text.data.replace(/(?<!\s)\s*\n\s*/g, (_, index) => (index === 0 && isLineStart ? '' : ' '))
}

/** Follows the page that was copied: there, only elements break a line. */
function read(parent: Node, text: string[] = []): string[] {
  const isLineStart = (): boolean => text.at(-1)?.endsWith('\n') ?? true
  const add = (piece: string): void => {
    if (piece) text.push(piece)
  }
  for (const node of parent.childNodes) {
    if (node instanceof Text) {
      add(unwrap(node, isLineStart()).replace(/&/g, '&amp;').replace(/</g, '&lt;'))
    } else if (node instanceof HTMLImageElement) {
      add(node.outerHTML)
    } else if (node instanceof HTMLBRElement) {
      add('\n')
    } else {
      const end = ENDS.get(node.nodeName.toLowerCase()) ?? ''
      if (end.startsWith('\n') && !isLineStart()) add('\n')
      read(node, text)
      add(end)
    }
  }
  return text
}

/** Of pasted HTML its text in lines, and its pictures. */
export function cleanHtml(html: string): string {
  const body = htmlSanitizer.sanitize(html.trim(), { ...SOURCE_OPTIONS, RETURN_DOM: true })
  if (!body) return ''
  const text = read(body)
    .join('')
    .replace(/(?<! ) +\n/g, '\n')
    .replace(/\n{2,}/g, '\n\n')
  return htmlSanitizer.sanitize(text, RESULT_OPTIONS)
}
