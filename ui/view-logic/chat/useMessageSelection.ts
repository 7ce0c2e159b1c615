import { useEventListener } from '@vueuse/core'
import { type Ref, shallowRef } from 'vue'
import { select } from './composer/boxEditing'
import type { ChatMessageRowItem } from './messageRows'
import { readSelected } from './selectedText'

const keyOf = (node?: Node | null): string | undefined =>
  (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>('[data-key]')?.dataset.key

interface Options {
  /** Contains the rows. Each has its key in `data-key`. */
  list: Readonly<Ref<HTMLElement | null>>
  rows: Readonly<Ref<readonly ChatMessageRowItem[]>>
}

/** Allows selecting and copying more messages than are rendered. */
export function useMessageSelection({ list, rows }: Options) {
  /** Keys of the rows that contain the ends of the selection or the focus. They must stay rendered. */
  const ends = shallowRef<readonly string[]>([])
  /**
   * The position of the last click. Shift-clicks extend the selection from there, although the message box has the
   * focus.
   */
  let clicked: Range | undefined

  const selectedRange = (): Range | undefined => {
    const selection = getSelection()
    const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
    return list.value && range?.intersectsNode(list.value) ? range : undefined
  }

  useEventListener(document, ['selectionchange', 'focusin'], () => {
    const { anchorNode, focusNode } = getSelection() ?? {}
    const nodes = [anchorNode, focusNode, clicked?.startContainer, document.activeElement]
    const keys = nodes.flatMap((node) => keyOf(node) ?? [])
    if (keys.join() !== ends.value.join()) ends.value = keys
  })
  useEventListener(list, 'mouseup', () => {
    const range = selectedRange()
    if (range?.collapsed) clicked = range.cloneRange()
  })
  useEventListener(list, 'mousedown', ({ shiftKey }) => {
    if (shiftKey && clicked && !selectedRange()) select(clicked)
  })
  useEventListener(document, 'copy', (event) => {
    const range = selectedRange()
    if (!range || !event.clipboardData) return
    const placeOf = (node: Node, otherwise: number): number => {
      const key = keyOf(node)
      return key === undefined ? otherwise : rows.value.findIndex((row) => row.key === key)
    }
    const from = placeOf(range.startContainer, 0)
    const selectedRows = rows.value.slice(from, placeOf(range.endContainer, rows.value.length) + 1)
    // If all selected rows are rendered, the browser copies them itself, with pictures.
    const rendered = new Map([...(list.value?.children ?? [])].map((row) => [keyOf(row), row]))
    if (selectedRows.every(({ key }) => rendered.has(key))) return
    event.preventDefault()
    const { text, html } = readSelected(selectedRows, range, (key) => rendered.get(key))
    event.clipboardData.setData('text/plain', text)
    event.clipboardData.setData('text/html', html)
  })

  return { ends }
}
