// What Chrome 111, Firefox 115 and Safari 16.4 lack of the functions that the client uses.

URL.canParse ??= (address, base) => URL.parse(address, base) !== null

URL.parse ??= (address, base) => {
  try {
    return new URL(address, base)
  } catch {
    return null
  }
}

AbortSignal.any ??= (signals) => {
  const combined = new AbortController()
  for (const signal of signals) {
    const abort = (): void => combined.abort(signal.reason)
    if (signal.aborted) abort()
    else signal.addEventListener('abort', abort, { signal: combined.signal })
  }
  return combined.signal
}

Element.prototype.checkVisibility ??= function (this: Element) {
  return this.getClientRects().length > 0
}

// Without popovers an element shows where its style places it.
HTMLElement.prototype.showPopover ??= () => {}

HTMLDialogElement.prototype.requestClose ??= function (this: HTMLDialogElement) {
  if (this.dispatchEvent(new Event('cancel', { cancelable: true }))) this.close()
}

// Chat lists follow new messages again once the user has stopped scrolling.
if (!('onscrollend' in window)) {
  const ends = new WeakMap<EventTarget, ReturnType<typeof setTimeout>>()
  const expectEnd = ({ target }: Event): void => {
    if (!target) return
    clearTimeout(ends.get(target))
    ends.set(
      target,
      setTimeout(() => target.dispatchEvent(new Event('scrollend')), 100),
    )
  }
  addEventListener('scroll', expectEnd, { capture: true, passive: true })
}

export {}
