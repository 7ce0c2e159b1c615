/**
 * A held Enter presses a button once. Its repetitions would also answer the question that the button opens, or write
 * lines into the field that gets the focus.
 */
export function pressButtonsOnce(): void {
  /** The field in which Enter was pressed, if it has several lines: there a held Enter adds lines. */
  let field: Element | null = null
  const listen = (event: KeyboardEvent): void => {
    const { key, repeat, target } = event
    if (key !== 'Enter') return
    if (!repeat) field = target instanceof Element ? target.closest('textarea, [contenteditable]') : null
    else if (target !== field) {
      event.stopPropagation()
      event.preventDefault()
    }
  }
  document.addEventListener('keydown', listen, { capture: true })
}
