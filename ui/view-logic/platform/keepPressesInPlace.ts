import { layerOf } from './focusInFront'

/** What a click acts on: a control, or else the dialog, picture or menu around it, whose backdrop may close it. */
const CLICKABLE = 'button, a, [role=button], .el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

const TEXT = 'input, textarea, [contenteditable]'

/** Nobody sees and reads faster what the first press has done. */
const DOUBLE_PRESS_MS = 250

/**
 * The second press of a double press counts only for what the first one pressed, not for a dialog that it opened, the page
 * below a dialog that it closed, or the next row, which moved up. This is true for the mouse and for Enter.
 */
export function keepPressesInPlace(): void {
  let clicked: Element | null = null
  let entered: { target: Element; layer: Element | null; at: number } | undefined

  /** Controls with the same id count as one: "Next" of the following page. */
  function isClickInPlace({ target, detail }: MouseEvent): boolean {
    const control = target instanceof Element ? target.closest(CLICKABLE) : null
    if (detail < 2) clicked = control
    return control === clicked || (!!control?.id && control.id === clicked?.id)
  }

  function isEnterInPlace({ target, repeat, timeStamp }: KeyboardEvent): boolean {
    if (!(target instanceof Element)) return true
    // A held Enter presses a button once, and adds lines to a text.
    if (repeat) return target === entered?.target && target.matches('textarea, [contenteditable]')
    const layer = layerOf(target)
    const isElsewhere = target !== entered?.target && (layer !== entered?.layer || target.matches(TEXT))
    // Quick users press an entry of a menu as soon as it opens.
    const isDouble = entered && timeStamp - entered.at < DOUBLE_PRESS_MS && !target.closest('[role=menu]')
    if (isElsewhere && isDouble) return false
    entered = { target, layer, at: timeStamp }
    return true
  }

  const listen = (event: MouseEvent | KeyboardEvent): void => {
    if (event instanceof KeyboardEvent && event.key !== 'Enter') {
      entered = undefined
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
