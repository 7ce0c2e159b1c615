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
 * page: the step is hidden from the router and taken back, as only some browsers can prevent it.
 */
export function createHistory(): RouterHistory {
  let isOwnStep = false
  let isTakenBack = false
  const handleStep = (event: PopStateEvent): void => {
    // The router still has the place from before the step.
    const distance = Number(entries.state.position) - Number(event.state?.position)
    const isPrevented = !isTakenBack && !isOwnStep && !!distance && hasClosable()
    if (isPrevented || isTakenBack) event.stopImmediatePropagation()
    isTakenBack = isPrevented
    isOwnStep = false
    if (!isPrevented) return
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
