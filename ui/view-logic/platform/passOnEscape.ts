/** The kit's selects keep every Escape to themselves. While one is closed, the key is for the dialog around it. */
export function passOnEscape(): void {
  const listen = (event: KeyboardEvent): void => {
    const { key, target } = event
    if (key !== 'Escape' || !(target instanceof Element) || target.ariaExpanded !== 'false') return
    const surroundings = target.closest('.el-select')?.parentElement
    if (!surroundings) return
    event.stopPropagation()
    surroundings.dispatchEvent(new KeyboardEvent('keydown', event))
  }
  document.addEventListener('keydown', listen, { capture: true })
}
