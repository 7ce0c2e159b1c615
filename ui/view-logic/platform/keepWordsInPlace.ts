import { layerOf, moveFocusToFront } from './focusInFront'
import { followUser, hasPressed, isTypingInVain, isWriting, untilPause } from './lastAct'

/** The time in which a user notices what has opened. */
const NOTICE_MS = 500

/**
 * Call it when a dialog or call has opened without a press of the user. At first it is inert: no code can give it the focus,
 * and clicks reach what was there before. It gets the focus when the user pauses typing.
 */
export async function waitForNotice(layer: HTMLElement): Promise<void> {
  layer.inert = true
  // In a hidden window this waits until the user sees it.
  await new Promise(requestAnimationFrame)
  await new Promise((resolve) => setTimeout(resolve, NOTICE_MS))
  layer.inert = false
  await untilPause()
  moveFocusToFront()
}

/** Words stay in the field where the user writes them, even if a late response or another user opens or closes a dialog. */
export function keepWordsInPlace(): void {
  followUser()

  // Element Plus sends these events before it moves the focus into a layer, and back.
  const listen = (event: Event): void => {
    const layer = event.target instanceof Element && layerOf(event.target)
    if (!layer) return
    if (event.type === 'focus-trap.focus-after-trapped') {
      // With the focus in the layer, it is only a list that opens there.
      if (!hasPressed() && !layer.contains(document.activeElement)) void waitForNotice(layer)
    } else if (isWriting()) {
      event.preventDefault()
      void untilPause().then(moveFocusToFront)
    }
  }
  for (const type of ['focus-trap.focus-after-trapped', 'focus-trap.focus-after-released']) {
    document.addEventListener(type, listen, { capture: true })
  }

  // The field of a text may have closed and given the focus to a button: the next space must not press it.
  document.addEventListener(
    'keydown',
    (event) => {
      if ((event.key !== 'Enter' && event.key !== ' ') || !isTypingInVain()) return
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true },
  )
}
