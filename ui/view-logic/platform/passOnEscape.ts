/** `ElSelect` stops every Escape event, even while its list is closed: passes it on, so that it closes the dialog. */
export function passOnEscape(): void {
  const listen = (event: KeyboardEvent): void => {
    const { key, target } = event
    if (key !== 'Escape' || !(target instanceof Element) || target.ariaExpanded !== 'false') return
    const parent = target.closest('.el-select')?.parentElement
    if (!parent) return
    event.stopPropagation()
    parent.dispatchEvent(new KeyboardEvent('keydown', event))
  }
  document.addEventListener('keydown', listen, { capture: true })
}
