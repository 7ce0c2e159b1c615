/**
 * While the user composes text with an input method, its keys are not for the page: Escape would close the dialog, Enter
 * send half a word. Call it before anything else listens to keys.
 */
export function hideInputMethodKeys(): void {
  const listen = (event: KeyboardEvent): void => {
    // 229: the key that begins or ends a composition in some browsers.
    if (event.isComposing || event.keyCode === 229) event.stopImmediatePropagation()
  }
  addEventListener('keydown', listen, { capture: true })
}
