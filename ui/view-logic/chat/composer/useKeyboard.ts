import { useEventListener } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { useTextAreaStore } from '@/store/textAreaStore'
import { turnChatMessagePage } from '@/utils/messageListBridge'
import { isCovered } from '@/view-logic/platform/focusInFront'
import { caretIn, select } from './boxEditing'

const FIELDS = 'input, textarea, select, [contenteditable]'
const CONTROLS = `${FIELDS}, a, button, video, [role]`

/** Returns true if a key would insert something into a text. */
const inserts = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  ctrlKey || metaKey ? key.toLowerCase() === 'v' : key.length === 1 && !altKey

/**
 * The keyboard of an open chat belongs to its message box: whoever clicks around in the conversation writes on where they
 * were, and turns the pages of the conversation from there.
 */
export function useKeyboard() {
  const { messageTextArea: box } = storeToRefs(useTextAreaStore())
  /** Where the user was writing when the box lost the keyboard; it follows what is changed meanwhile. */
  let left: Range | undefined

  const writeOn = (): void => box.value?.focus()

  useEventListener(box, 'blur', () => {
    left = box.value ? caretIn(box.value)?.cloneRange() : undefined
  })
  // By itself the browser would begin at the front. A press of the mouse chooses its place after this.
  useEventListener(box, 'focus', () => {
    if (left && box.value?.contains(left.startContainer)) select(left)
  })

  useEventListener('keydown', (event) => {
    // Nothing that takes keys has the focus, as after marking a text.
    const isFree = !document.activeElement?.closest(CONTROLS)
    if (isFree && inserts(event) && box.value && !isCovered(box.value)) writeOn()
    const isPage = event.key === 'PageUp' || event.key === 'PageDown'
    const isShort = box.value && box.value.scrollHeight <= box.value.clientHeight
    if (!isPage || !isShort || document.activeElement !== box.value) return
    event.preventDefault()
    turnChatMessagePage(event.key === 'PageUp' ? -1 : 1)
  })

  return {
    writeOn,
    /** Call it before a click in the conversation takes effect: what it opens then gives the keyboard back to the box. */
    writeOnAfterClick({ detail, target }: MouseEvent): void {
      // Whoever presses buttons by keys goes on from there, and marked text stays marked.
      const isElsewhere = detail === 0 || getSelection()?.isCollapsed === false
      if (!isElsewhere && !(target as Element).closest(FIELDS)) writeOn()
    },
  }
}
