import { useEventListener } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { useTextAreaStore } from '@/store/textAreaStore'
import { turnChatMessagePage } from '@/utils/messageListBridge'
import { isCovered } from '@/view-logic/platform/focusInFront'
import { isWriting } from '@/view-logic/platform/lastAct'
import { caretIn, select } from './boxEditing'

const FIELDS = 'input, textarea, select, [contenteditable]'
// Not dialogs: the focus may be on a call beside the chat, while the box is visible.
const CONTROLS = `${FIELDS}, a, button, video, [role]:not([role=dialog])`

/** Returns true if a key would insert something into a text. */
const inserts = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  ctrlKey || metaKey ? key.toLowerCase() === 'v' : key.length === 1 && !altKey

/**
 * Keeps the focus in the message box of the open chat: after a click in the conversation the user can go on typing.
 * Page Up and Page Down scroll the conversation.
 */
export function useKeyboard() {
  const { messageTextArea: box } = storeToRefs(useTextAreaStore())
  /** The latest selection in the message box. The browser updates it after edits. */
  let left: Range | undefined

  const writeOn = (): void => box.value?.focus()
  function rememberSelection(): void {
    const selection = box.value && caretIn(box.value)
    if (selection) left = selection.cloneRange()
  }

  useEventListener(box, 'blur', rememberSelection)
  // When a mouse press takes the focus away, Firefox and Safari have moved the selection before "blur".
  useEventListener('mousedown', rememberSelection, { capture: true })
  // Otherwise the browser puts the caret at the start.
  useEventListener(box, 'focus', () => {
    if (left && box.value?.contains(left.startContainer)) select(left)
  })
  // Focus the box before the browser does: Firefox sets the clicked position first, and "focus" would replace it.
  useEventListener(box, 'mousedown', () => box.value?.focus({ preventScroll: true }))

  useEventListener('keydown', (event) => {
    // No other control has the focus, for example after text was selected. Or its field has just disappeared.
    const isFree = !document.activeElement?.closest(CONTROLS) && !isWriting()
    if (isFree && inserts(event) && box.value && !isCovered(box.value)) writeOn()
    const isPage = event.key === 'PageUp' || event.key === 'PageDown'
    const isShort = box.value && box.value.scrollHeight <= box.value.clientHeight
    if (!isPage || !isShort || document.activeElement !== box.value) return
    event.preventDefault()
    turnChatMessagePage(event.key === 'PageUp' ? -1 : 1)
  })

  return {
    writeOn,
    /**
     * Call it before a click with either mouse button takes effect: a dialog or menu that opens then returns the focus to
     * the message box.
     */
    writeOnAfterClick({ type, button, detail, target }: MouseEvent): void {
      const isByKeyboard = type === 'contextmenu' ? button !== 2 : detail === 0
      const isElsewhere = isByKeyboard || getSelection()?.isCollapsed === false
      if (!isElsewhere && !(target as Element).closest(FIELDS)) writeOn()
    },
  }
}
