import type Quill from 'quill'
import { Delta } from 'quill'
import type Clipboard from 'quill/modules/clipboard'

/** Keeps the rows and cells of pasted tables. By default the editor reads only tables that it has created itself. */
export function keepRows(clipboard: Clipboard): void {
  // Drop the white space between cells, which the editor would insert as text.
  clipboard.addMatcher(Node.TEXT_NODE, ({ parentNode }, content) =>
    parentNode?.nodeName === 'TR' ? new Delta() : content,
  )
  // In the editor each cell is a line. Without a line break an empty or heading cell would merge with the next one.
  clipboard.addMatcher('td, th', (_, content) =>
    String(content.ops.at(-1)?.insert).endsWith('\n') ? content : content.insert('\n'),
  )
  // Turn other rows into paragraphs: a single cell, or the columns of a page layout, which have several lines each.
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
