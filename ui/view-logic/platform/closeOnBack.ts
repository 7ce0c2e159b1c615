/** What Escape closes. */
const CLOSABLE = '[aria-modal=true], dialog:modal, [popover], .el-image-viewer__wrapper'
const hasClosable = (): boolean => [...document.querySelectorAll(CLOSABLE)].some((layer) => layer.checkVisibility())

/** The browser's "Back" closes an open dialog, drawer or menu, like Escape, instead of leaving the page. */
export function closeOnBack(): void {
  // Older browsers have no Navigation API. `userInitiated` is false for the client's own `router.back()`.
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
