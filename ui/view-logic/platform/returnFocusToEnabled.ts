const DISABLED = ':disabled, [aria-disabled=true]'

/** Returns the focus to a control that lost it by being disabled, for example to a button that showed its progress. */
export function returnFocusToEnabled(): void {
  document.addEventListener('focusout', ({ target }) => {
    if (!(target instanceof HTMLElement) || !target.matches(DISABLED)) return
    const observer = new MutationObserver(() => {
      if (target.matches(DISABLED)) return
      observer.disconnect()
      // Not if the user has gone on: then another control has the focus, or text is selected, which a text area would undo.
      const isSelecting = target.matches('textarea') && !getSelection()?.isCollapsed
      if (document.activeElement?.contains(target) && !isSelecting) target.focus({ preventScroll: true })
    })
    observer.observe(target, { attributeFilter: ['disabled', 'aria-disabled'] })
  })
}
