/** "press" may open or close something. "other" is for example a click into a text field, or a pasted file. */
type Act = 'text' | 'press' | 'other'

let last: { act: Act; at: number } = { act: 'other', at: 0 }

const isRecent = (act: Act): boolean => last.act === act && performance.now() - last.at < 1000

/** Returns true while the user is typing. Nothing may take the focus then, or the words would end elsewhere. */
export const isWriting = (): boolean => isRecent('text')

/** Returns true if the user has pressed something a moment ago: they expect that it opens, and use it at once. */
export const hasJustPressed = (): boolean => isRecent('press')

/** Returns true if the user has typed something since the last press. */
export const hasWritten = (): boolean => last.act === 'text'

/** Returns a function that returns true once the user has gone on to something else. */
export function watchUser(): () => boolean {
  const before = last
  return () => last !== before
}

function findAct(event: Event): Act | undefined {
  const { target } = event
  const isInText = target instanceof Element && target.matches(':read-write')
  if (event instanceof InputEvent) return 'text'
  if (!(event instanceof KeyboardEvent)) return isInText ? 'other' : 'press'

  const { type, key, ctrlKey, metaKey, altKey } = event
  // Counts letters that no field gets, too. On "keydown" the focus may still move to a field.
  if (type === 'keyup') return /^\S$/.test(key) && !ctrlKey && !metaKey && !altKey ? 'text' : undefined
  // Enter and Space are also written, or hit nothing.
  const isOnControl = target instanceof HTMLElement && target.tabIndex >= 0 && !isInText
  const presses = key === 'Enter' ? isOnControl || target instanceof HTMLInputElement : key === ' ' && isOnControl
  return presses || key === 'Escape' ? 'press' : undefined
}

/** Follows what the user does, for the functions above. */
export function followUser(): void {
  const listen = (event: Event): void => {
    const act = findAct(event)
    if (act) last = { act, at: performance.now() }
  }
  for (const type of ['click', 'paste', 'drop', 'input', 'keydown', 'keyup']) {
    addEventListener(type, listen, { capture: true })
  }
}
