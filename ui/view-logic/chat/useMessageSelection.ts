import { useEventListener } from '@vueuse/core'
import { type Ref, shallowRef } from 'vue'
import { select } from './composer/boxEditing'
import type { ChatMessageRowItem } from './messageRows'
import { readSelected } from './selectedText'

const keyOf = (node?: Node | null): string | undefined =>
  (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>('[data-key]')?.dataset.key

const isInMessage = (node: Node): boolean =>
  !!(node instanceof Element ? node : node.parentElement)?.closest('.message-body')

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

  /**
   * Fills in the selected messages. The browser would leave out rows that aren't rendered, and name the senders by the
   * user's private remarks. It copies parts of a single message itself.
   */
  function fillIn(data: DataTransfer | null): boolean {
    const range = selectedRange()
    if (!data || !range || range.collapsed || isInMessage(range.commonAncestorContainer)) return false
    const { startContainer, startOffset, endContainer, endOffset } = range
    const placeOf = (node: Node, otherwise: number): number => {
      const key = keyOf(node)
      return key === undefined ? otherwise : rows.value.findIndex((row) => row.key === key)
    }
    const from = placeOf(startContainer.childNodes[startOffset] ?? startContainer, 0)
    const to = placeOf(endContainer.childNodes[endOffset - 1] ?? endContainer, rows.value.length)
    const selectedRows = rows.value.slice(from, to + 1)
    const rendered = new Map([...(list.value?.children ?? [])].map((row) => [keyOf(row), row]))
    const { text, html } = readSelected(selectedRows, range, (key) => rendered.get(key))
    if (!text) return false
    data.setData('text/plain', text)
    data.setData('text/html', html)
    return true
  }
  useEventListener(document, 'copy', (event) => {
    if (fillIn(event.clipboardData)) event.preventDefault()
  })
  useEventListener(list, 'dragstart', ({ target, dataTransfer }) => {
    if (target instanceof Node && getSelection()?.containsNode(target, true)) fillIn(dataTransfer)
  })

  return { ends }
}
