import { createWebHashHistory, type RouterHistory } from 'vue-router'

/** What Escape closes. */
const CLOSABLE = '[aria-modal=true], dialog:modal, [popover], .el-image-viewer__wrapper'
const hasClosable = (): boolean => [...document.querySelectorAll(CLOSABLE)].some((layer) => layer.checkVisibility())

function close(): void {
  const film = document.querySelector<HTMLDialogElement>('dialog:modal')
  if (film) film.requestClose()
  else {
    const target = document.activeElement ?? document.body
    target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true }))
  }
}

/**
 * The history of the router. The browser's "Back" closes an open dialog, drawer or menu, like Escape, instead of leaving the
 * page. Only some browsers can prevent the step: it is hidden from the router and taken back.
 */
export function createHistory(): RouterHistory {
  let isOwnStep = false
  const handleStep = (event: PopStateEvent): void => {
    if (!event.state) return // a typed address
    // The steps from the browser's entry to the router's: 0 when a hidden step has been taken back.
    const distance = Number(entries.state.position) - event.state.position
    if (distance && (isOwnStep || !hasClosable())) {
      isOwnStep = false
      return
    }
    event.stopImmediatePropagation()
    if (!distance) return
    history.go(distance)
    close()
  }
  // Before the router's own listener.
  addEventListener('popstate', handleStep)
  const entries = createWebHashHistory()
  const { go } = entries
  entries.go = (...step) => {
    isOwnStep = true
    go(...step)
  }
  return entries
}
