import type Quill from 'quill'
import { Delta } from 'quill'
import type Clipboard from 'quill/modules/clipboard'

/** Makes the editor take tables with all their rows and cells. By itself it only knows tables that it has made. */
export function keepRows(clipboard: Clipboard): void {
  // Between heading cells the editor takes line breaks of the source for text.
  clipboard.addMatcher(Node.TEXT_NODE, ({ parentNode }, content) =>
    parentNode?.nodeName === 'TR' ? new Delta() : content,
  )
  // Each cell is a line: without one, an empty or heading cell would vanish among its neighbours.
  clipboard.addMatcher('td, th', (_, content) =>
    String(content.ops.at(-1)?.insert).endsWith('\n') ? content : content.insert('\n'),
  )
  // A single cell, or the columns of a page with several lines each, become paragraphs.
  clipboard.addMatcher('tr', ({ childNodes }, content) => {
    const cells = [...childNodes].filter((node) => node instanceof Element).length
    const isRow = cells > 1 && countLines(content) === cells
    return isRow ? content : content.compose(new Delta().retain(content.length(), { table: null }))
  })
}

const countLines = ({ ops }: Delta): number =>
  ops
    .map(({ insert }) => insert)
    .join('')
    .split('\n').length - 1

/** Call it before HTML is pasted: text before the caret would become part of the table's first cell. */
export function startTableOnNewLine(editor: Quill, html: string): void {
  const firstLine = editor.clipboard.convert({ html }).ops.find(({ insert }) => String(insert).includes('\n'))
  const { index, length } = editor.getSelection(true)
  if (!firstLine?.attributes?.table || !editor.getLine(index)[1]) return
  editor.insertText(index, '\n', 'user')
  editor.setSelection(index + 1, length)
}
