/** `ElSelect` shows its value beside the focused input: links the two, so that screen readers read the value. */
export function readOutChoices(): void {
  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.role !== 'combobox') return
    const shown = target.closest('.el-select__selection')?.children ?? []
    target.ariaDescribedByElements = [...shown].filter((element) => !element.contains(target))
  })
}
