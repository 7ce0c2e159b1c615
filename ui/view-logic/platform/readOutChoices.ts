/** The kit's selects show what is chosen beside the field that has the keyboard, so screen readers passed over it. */
export function readOutChoices(): void {
  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.role !== 'combobox') return
    const shown = target.closest('.el-select__selection')?.children ?? []
    target.ariaDescribedByElements = [...shown].filter((element) => !element.contains(target))
  })
}
