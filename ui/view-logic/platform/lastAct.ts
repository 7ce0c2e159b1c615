/**
 * The user typed into a text field; typed letters that no field got; clicked, pasted or dropped something into a text field;
 * or pressed a control, which may open something.
 */
type Act = 'text' | 'lost text' | 'field' | 'press'

let last: { act: Act; at: number } = { act: 'press', at: 0 }

const isRecent = (): boolean => performance.now() - last.at < 1000

/** Returns true while the user is typing a text. Nothing may take the focus then, or the words would end elsewhere. */
export const isWriting = (): boolean => last.act === 'text' && isRecent()

/** Returns true while the user is typing, but no field gets the letters. */
export const isTypingInVain = (): boolean => last.act === 'lost text' && isRecent()

/** Resolves when the user isn't typing any more. */
export async function untilPause(): Promise<void> {
  while (isWriting()) await new Promise((resolve) => setTimeout(resolve, 100))
}

/** Returns true if the user has typed something since the last press. */
export const hasWritten = (): boolean => last.act === 'text'

/** Returns true if the user may wait for something to open: they have pressed a control, and then used no text field. */
export const hasPressed = (): boolean => last.act === 'press' || last.act === 'lost text'

function findAct(event: Event): Act | undefined {
  const { target } = event
  const isInField = target instanceof Element && target.matches(':read-write')
  // Enter in a single-line field causes "beforeinput" after its "keydown", but writes nothing.
  if (event instanceof InputEvent && event.inputType === 'insertLineBreak' && target instanceof HTMLInputElement) return
  if (event instanceof InputEvent || event instanceof CompositionEvent) return 'text'
  if (!(event instanceof KeyboardEvent)) return isInField ? 'field' : 'press'

  const { key, ctrlKey, metaKey, altKey } = event
  if (key === 'Escape' || (key === 'Enter' && target instanceof HTMLInputElement)) return 'press'
  if (key === 'Tab' || key.startsWith('Arrow')) return isInField ? 'field' : 'press'
  if (isInField || ctrlKey || metaKey || altKey) return undefined
  if (key === 'Enter' || key === ' ') return isWriting() || isTypingInVain() ? undefined : 'press'
  // The field may have just disappeared: its text goes on.
  if (key.length === 1) return isWriting() ? 'text' : 'lost text'
}

/** Follows what the user does. */
export function followUser(): void {
  const listen = (event: Event): void => {
    const act = findAct(event)
    // With an input method a word is not finished before "compositionend".
    const at = event instanceof InputEvent && event.isComposing ? Number.POSITIVE_INFINITY : performance.now()
    if (act) last = { act, at }
  }
  // Not "input": code also causes that, for example when it removes a sent text from the message box.
  for (const type of ['click', 'paste', 'drop', 'beforeinput', 'compositionend', 'keydown']) {
    addEventListener(type, listen, { capture: true })
  }
  const endWord = (): void => {
    last.at = Math.min(last.at, performance.now())
  }
  // If a field disappears before an input method has finished the word, only this event follows.
  addEventListener('focusout', endWord, { capture: true })
}
