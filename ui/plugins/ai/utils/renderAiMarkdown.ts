import MarkdownIt, { type RendererRule, type StateBlock } from 'markdown-it'

const markdown = new MarkdownIt({ html: true, linkify: true, breaks: true, typographer: true })

/** Accepts headings without a space, such as "##Result", which models often write. */
function tightHeading(state: StateBlock, line: number, _end: number, isAsked: boolean): boolean {
  const text = state.src.slice((state.bMarks[line] ?? 0) + (state.tShift[line] ?? 0), state.eMarks[line])
  const [, marks = ''] = /^(#{1,6})[^\s#]/.exec(text) ?? []
  // Indented by four or more spaces, it is a code block.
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

/** Replaces the alignment style of table cells by an attribute: the sanitiser drops all styles. */
const cell: RendererRule = (tokens, index, options, _env, renderer) => {
  const token = tokens[index]
  const style = token?.attrGet('style')
  if (token && style) token.attrs = [['align', String(style).replace('text-align:', '')]]
  return renderer.renderToken(tokens, index, options)
}
markdown.renderer.rules.th_open = cell
markdown.renderer.rules.td_open = cell

export interface AnswerPart {
  /** The text was inside `<think>`. */
  isThinking: boolean
  /** Not sanitised: only for `ForeignHtml` and `LongHtml`. */
  html: string
}

const THINK_BLOCK = /<think>([\s\S]*?)(?:<\/think>|$)/

/** Renders an answer, split at its `<think>` blocks. A block without an end tag reaches to the end of the answer. */
export function renderAiMarkdown(answer: string): AnswerPart[] {
  // Every second part is the text between the tags.
  return answer.split(THINK_BLOCK).flatMap((text, place) => {
    const isThinking = place % 2 === 1
    return text || isThinking ? [{ isThinking, html: markdown.render(text) }] : []
  })
}
