/** What a click acts on: a control, or else the dialog, picture or menu around it, whose backdrop may close it. */
const CLICKABLE = 'button, a, [role=button], .el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

/**
 * Ignores the second click of a double click if it hits something else than the first: a dialog that the first one opened,
 * or the button of the next row, which moved up.
 */
export function keepDoubleClicksInPlace(): void {
  let first: Element | null = null
  const listen = (event: MouseEvent): void => {
    const clicked = event.target instanceof Element ? event.target.closest(CLICKABLE) : null
    if (event.detail === 2 && clicked !== first) {
      event.stopPropagation()
      event.preventDefault()
    }
    first = clicked
  }
  document.addEventListener('click', listen, { capture: true })
}
