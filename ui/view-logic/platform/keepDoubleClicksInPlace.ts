/** What lies above the page, with all around it that closes it. */
const ABOVE = '.el-overlay, .el-image-viewer__wrapper, dialog, [popover]'

/**
 * Both halves of a double click are for the place where it begins. The second one answers no dialog that the first has
 * opened, doesn't close it, and presses nothing behind one that the first has closed.
 */
export function keepDoubleClicksInPlace(): void {
  let first: Element | null = null
  const listen = (event: MouseEvent): void => {
    const place = event.target instanceof Element ? event.target.closest(ABOVE) : null
    if (event.detail < 2) {
      first = place
    } else if (place !== first) {
      event.stopPropagation()
      event.preventDefault()
    }
  }
  document.addEventListener('click', listen, { capture: true })
}
