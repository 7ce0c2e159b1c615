import { layerOf } from './focusInFront'
import { isWriting } from './lastAct'

/** What a click acts on: a control, or else the dialog, picture or menu around it, whose backdrop may close it. */
const CLICKABLE = 'button, a, [role=button], .el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

const TEXT = 'input, textarea, [contenteditable]'

/** Nobody sees and reads faster what the first press has done. */
const DOUBLE_PRESS_MS = 250

/**
 * A press counts only for what the user has seen:
 *
 * - The second press of a double press, with the mouse or Enter, doesn't reach a dialog that the first one opened, the page
 *   below a dialog that it closed, or the next row, which moved up.
 * - Enter and Space at the end of a word press no button that has just got the focus.
 */
export function keepPressesInPlace(): void {
  let clicked: Element | null = null
  /** The last key was Enter, in this text field, or else in this dialog or call; null is the page. */
  let entered: { place: Element | null; at: number } | undefined

  /** Controls with the same id count as one: "Next" of the following page. */
  function isClickInPlace({ target, detail }: MouseEvent): boolean {
    const control = target instanceof Element ? target.closest(CLICKABLE) : null
    if (detail < 2) clicked = control
    return control === clicked || (!!control?.id && control.id === clicked?.id)
  }

  function isKeyInPlace({ key, target, repeat, timeStamp }: KeyboardEvent): boolean {
    if (!(target instanceof Element)) return true
    const text = target.closest(TEXT)
    if (!text && (key === 'Enter' || key === ' ') && isWriting()) return false
    if (key !== 'Enter') {
      entered = undefined
      return true
    }
    const place = text ?? layerOf(target)
    // A held Enter presses a button once, and adds lines to a text.
    if (repeat) return place === entered?.place && !!text?.matches('textarea, [contenteditable]')
    // Quick users press an entry of a menu as soon as it opens.
    const isDouble = entered && timeStamp - entered.at < DOUBLE_PRESS_MS && !target.closest('[role=menu]')
    if (isDouble && place !== entered?.place) return false
    entered = { place, at: timeStamp }
    return true
  }

  const listen = (event: MouseEvent | KeyboardEvent): void => {
    if (event instanceof KeyboardEvent ? isKeyInPlace(event) : isClickInPlace(event)) return
    event.stopPropagation()
    event.preventDefault()
  }
  // A press of the mouse would take the focus out of a dialog that has just opened.
  for (const type of ['mousedown', 'click', 'keydown'] as const) {
    document.addEventListener(type, listen, { capture: true })
  }
}
