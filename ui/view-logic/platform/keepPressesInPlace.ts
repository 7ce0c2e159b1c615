import { layerOf } from './focusInFront'

/** What a click acts on: a control, or else the dialog, picture or menu around it, whose backdrop may close it. */
const CLICKABLE = 'button, a, [role=button], .el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

/** Users need longer than this to see what their first press has done. */
const DOUBLE_PRESS_MS = 250

/**
 * The second press of a double press counts only where the first one did, with the mouse and with Enter. It doesn't answer a
 * question that the first one opened, and presses nothing on the page below a dialog that it closed.
 */
export function keepPressesInPlace(): void {
  let clicked: Element | null = null
  /** Set if the last key was Enter: its text field, or else its dialog or call; null is the page. */
  let entered: { place: Element | null; at: number } | undefined

  /** Controls with the same id count as one: "Next" of the following page. */
  function isClickInPlace({ target, detail }: MouseEvent): boolean {
    const control = target instanceof Element ? target.closest(CLICKABLE) : null
    if (detail < 2) clicked = control
    return control === clicked || (!!control?.id && control.id === clicked?.id)
  }

  function isKeyInPlace({ key, target, repeat, timeStamp }: KeyboardEvent): boolean {
    if (key !== 'Enter' || !(target instanceof Element)) {
      entered = undefined
      return true
    }
    const text = target.closest('input, textarea, [contenteditable]')
    const place = text ?? layerOf(target)
    // A held Enter presses a button once, and adds lines to a text.
    if (repeat) return place === entered?.place && !!text?.matches('textarea, [contenteditable]')
    // Quick users press an entry of a menu as soon as it opens.
    const isDouble = entered && timeStamp - entered.at < DOUBLE_PRESS_MS && !target.closest('[role=menu]')
    if (isDouble && place !== entered?.place) return false
    entered = { place, at: timeStamp }
    return true
  }

  const stopUnless =
    <Press extends Event>(isInPlace: (press: Press) => boolean) =>
    (press: Press): void => {
      if (isInPlace(press)) return
      press.stopPropagation()
      press.preventDefault()
    }
  const capture = { capture: true }
  document.addEventListener('click', stopUnless(isClickInPlace), capture)
  // It would take the focus out of a dialog that has just opened.
  document.addEventListener('mousedown', stopUnless(isClickInPlace), capture)
  document.addEventListener('keydown', stopUnless(isKeyInPlace), capture)
}
