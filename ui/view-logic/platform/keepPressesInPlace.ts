/** What a click acts on: a control, or else the dialog, picture or menu around it, whose backdrop may close it. */
const CLICKABLE = 'button, a, [role=button], .el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

/** Two presses of Enter within this time are a double press: the user can't have seen yet what the first one did. */
const DOUBLE_PRESS_MS = 250

/**
 * Further clicks of a double click, and further presses of a double or held Enter, count only for what the first one
 * pressed. They don't reach a dialog that it opened, the page below a dialog that it closed, or the next row, which moved up.
 */
export function keepPressesInPlace(): void {
  let clicked: Element | null = null
  let entered: Element | null = null
  let enteredAt = 0

  /** Controls with the same id count as one: "Next" of the following page. */
  function isClickInPlace({ target, detail }: MouseEvent): boolean {
    const control = target instanceof Element ? target.closest(CLICKABLE) : null
    if (detail < 2) clicked = control
    return control === clicked || (!!control?.id && control.id === clicked?.id)
  }

  function isEnterInPlace({ target, repeat, timeStamp }: KeyboardEvent): boolean {
    if (!(target instanceof Element)) return true
    // A held Enter presses a button once, and adds lines to a text.
    if (repeat) return target === entered && target.matches('textarea, [contenteditable]')
    // Quick users press an entry of a menu as soon as it opens.
    const isDouble = timeStamp - enteredAt < DOUBLE_PRESS_MS && !target.closest('[role=menu]')
    if (isDouble && target !== entered) return false
    entered = target
    enteredAt = timeStamp
    return true
  }

  const listen = (event: MouseEvent | KeyboardEvent): void => {
    if (event instanceof KeyboardEvent && event.key !== 'Enter') {
      enteredAt = 0
      return
    }
    if (event instanceof KeyboardEvent ? isEnterInPlace(event) : isClickInPlace(event)) return
    event.stopPropagation()
    event.preventDefault()
  }
  // A press of the mouse would take the focus out of a dialog that has just opened.
  for (const type of ['mousedown', 'click', 'keydown'] as const) {
    document.addEventListener(type, listen, { capture: true })
  }
}
