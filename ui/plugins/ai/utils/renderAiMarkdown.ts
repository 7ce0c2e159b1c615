import MarkdownIt, { type RendererRule, type StateBlock } from 'markdown-it'

const markdown = new MarkdownIt({ html: true, linkify: true, breaks: true, typographer: true })

/** Models write "##Result" as well, and mean a heading. */
function tightHeading(state: StateBlock, line: number, _end: number, isAsked: boolean): boolean {
  const text = state.src.slice((state.bMarks[line] ?? 0) + (state.tShift[line] ?? 0), state.eMarks[line])
  const [, marks = ''] = /^(#{1,6})[^\s#]/.exec(text) ?? []
  // So far to the right it is code.
  if (!marks || (state.sCount[line] ?? 0) - state.blkIndent >= 4) return false
  if (isAsked) return true
  state.line = line + 1
  const tag = `h${marks.length}`
  state.push('heading_open', tag, 1)
  const content = state.push('inline', '', 0)
  content.content = text.slice(marks.length).trim()
  content.children = []
  state.push('heading_close', tag, -1)
  return true
}
markdown.block.ruler.before('heading', 'tight_heading', tightHeading, { alt: ['paragraph', 'reference', 'blockquote'] })

/** Of a table's columns only their alignment is let through, and no other style. */
const cell: RendererRule = (tokens, index, options, _env, renderer) => {
  const token = tokens[index]
  const style = token?.attrGet('style')
  if (token && style) token.attrs = [['align', String(style).replace('text-align:', '')]]
  return renderer.renderToken(tokens, index, options)
}
markdown.renderer.rules.th_open = cell
markdown.renderer.rules.td_open = cell

export interface AnswerPart {
  /** What the model said to itself. */
  isThinking: boolean
  /** Only for the view of foreign HTML, which takes out whatever could do harm. */
  html: string
}

const THOUGHTS = /<think>([\s\S]*?)(?:<\/think>|$)/

/** The parts of an answer in Markdown; thoughts that have no end yet go on to the end. */
export function renderAiMarkdown(answer: string): AnswerPart[] {
  // Every second piece is what stood between the tags.
  return answer.split(THOUGHTS).flatMap((text, place) => {
    const isThinking = place % 2 === 1
    return text || isThinking ? [{ isThinking, html: markdown.render(text) }] : []
  })
}
