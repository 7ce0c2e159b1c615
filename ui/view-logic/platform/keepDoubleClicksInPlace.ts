/** What a click acts on: a control, or else the dialog, picture or menu around it, whose backdrop may close it. */
const CLICKABLE = 'button, a, [role=button], .el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

/**
 * Ignores the further clicks of a double or triple click if they hit something else than the first: a dialog that it
 * opened, the page below a dialog that it closed, or the button of the next row, which moved up. Controls with the same id
 * count as one: "Next" of the following page.
 */
export function keepDoubleClicksInPlace(): void {
  let first: Element | null = null
  const listen = (event: MouseEvent): void => {
    const clicked = event.target instanceof Element ? event.target.closest(CLICKABLE) : null
    if (event.detail < 2) first = clicked
    else if (clicked !== first && !(clicked?.id && clicked.id === first?.id)) {
      event.stopPropagation()
      event.preventDefault()
    }
  }
  // The press would take the focus out of a dialog that has just opened.
  for (const type of ['mousedown', 'click'] as const) document.addEventListener(type, listen, { capture: true })
}
