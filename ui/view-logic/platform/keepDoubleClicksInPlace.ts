/** What a click presses or, where it presses nothing, what lies above the page there, with all around it that closes it. */
const PLACES = 'button, a, [role=button], .el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

/**
 * Both halves of a double click are for what it begins on. The second one answers no dialog that the first has opened,
 * doesn't close it, and presses nothing that has come in the place of what is gone: the button of the next row, or
 * whatever lay behind a dialog.
 */
export function keepDoubleClicksInPlace(): void {
  let first: Element | null = null
  const listen = (event: MouseEvent): void => {
    const place = event.target instanceof Element ? event.target.closest(PLACES) : null
    if (event.detail === 2 && place !== first) {
      event.stopPropagation()
      event.preventDefault()
    }
    first = place
  }
  document.addEventListener('click', listen, { capture: true })
}
