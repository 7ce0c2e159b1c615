import { useEventListener } from '@vueuse/core'
import { type Ref, shallowRef } from 'vue'
import { select } from './composer/boxEditing'
import { readMarked } from './markedText'
import type { ChatMessageRowItem } from './messageRows'

const keyOf = (node?: Node | null): string | undefined =>
  (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>('[data-key]')?.dataset.key

interface Options {
  /** Holds the rows; each has its key in `data-key`. */
  list: Readonly<Ref<HTMLElement | null>>
  rows: Readonly<Ref<readonly ChatMessageRowItem[]>>
}

/** Lets a stretch of the conversation be marked and copied that is longer than what is in the page. */
export function useMarkedMessages({ list, rows }: Options) {
  /** Keys of the rows with the ends of the mark, or with the keyboard: both last only while their rows are in the page. */
  const ends = shallowRef<readonly string[]>([])
  /** Where the last click was. From there Shift marks, though the keyboard has gone back to the message box. */
  let clicked: Range | undefined

  const markedRange = (): Range | undefined => {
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
    const range = markedRange()
    if (range?.collapsed) clicked = range.cloneRange()
  })
  useEventListener(list, 'mousedown', ({ shiftKey }) => {
    if (shiftKey && clicked && !markedRange()) select(clicked)
  })
  useEventListener(document, 'copy', (event) => {
    const range = markedRange()
    if (!range || !event.clipboardData) return
    const placeOf = (node: Node, otherwise: number): number => {
      const key = keyOf(node)
      return key === undefined ? otherwise : rows.value.findIndex((row) => row.key === key)
    }
    const from = placeOf(range.startContainer, 0)
    const stretch = rows.value.slice(from, placeOf(range.endContainer, rows.value.length) + 1)
    // What is all in the page the browser copies by itself, with its pictures.
    const drawn = new Map([...(list.value?.children ?? [])].map((row) => [keyOf(row), row]))
    if (stretch.every(({ key }) => drawn.has(key))) return
    event.preventDefault()
    const { text, html } = readMarked(stretch, range, (key) => drawn.get(key))
    event.clipboardData.setData('text/plain', text)
    event.clipboardData.setData('text/html', html)
  })

  return { ends }
}
