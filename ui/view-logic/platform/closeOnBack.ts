/** What Escape closes. */
const CLOSABLE = '[aria-modal=true], dialog:modal, [popover], .el-image-viewer__wrapper'
const hasClosable = (): boolean => [...document.querySelectorAll(CLOSABLE)].some((layer) => layer.checkVisibility())

/** "Back" is meant for what lies before the eyes: it closes a dialog or drawer as Escape does, and the page stays. */
export function closeOnBack(): void {
  // Older browsers don't ask. What the client itself leads back to is never held up.
  globalThis.navigation?.addEventListener('navigate', (event) => {
    if (event.navigationType !== 'traverse' || !event.userInitiated || !hasClosable()) return
    event.preventDefault()
    const film = document.querySelector<HTMLDialogElement>('dialog:modal')
    if (film) film.requestClose()
    else {
      const target = document.activeElement ?? document.body
      target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true }))
    }
  })
}
