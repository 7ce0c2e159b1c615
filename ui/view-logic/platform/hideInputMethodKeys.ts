/**
 * Hides the keys from the page with which the user composes text in an input method: Escape would close the dialog, and
 * Enter would send half a word. Must be the first listener for keys.
 */
export function hideInputMethodKeys(): void {
  const listen = (event: KeyboardEvent): void => {
    // In some browsers only the code 229 marks the first and last key of a composition.
    if (event.isComposing || event.keyCode === 229) event.stopImmediatePropagation()
  }
  addEventListener('keydown', listen, { capture: true })
}
