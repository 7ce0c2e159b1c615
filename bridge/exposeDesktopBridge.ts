export type BridgeAction = 'send' | 'invoke' | 'on' | 'once' | 'removeListener' | 'removeAllListeners'

/** What the guarded script does for the page; the checks stay on its side, out of reach of the page's scripts. */
export interface GuardedChannel {
  assertAllowed(action: BridgeAction, channel: string): void
  send(channel: string, ...values: unknown[]): void
  invoke(channel: string, ...values: unknown[]): Promise<unknown>
  listen(deliver: (channel: string, ...values: unknown[]) => void): void
}

/**
 * Sets `desktopBridge` in the page's own world. A function gets a new identity each time it crosses between the worlds,
 * so listeners are kept here, where the page can name one again to remove it.
 * It is sent across as source text: nothing outside its body exists when it runs.
 */
export function exposeDesktopBridge(guarded: GuardedChannel, platform: string): void {
  type Listener = (delivery: unknown, ...values: unknown[]) => void
  let listeners: { channel: string; listener: Listener; once: boolean }[] = []

  guarded.listen((channel, ...values) => {
    for (const entry of listeners.filter((entry) => entry.channel === channel)) {
      if (entry.once) listeners = listeners.filter((other) => other !== entry)
      entry.listener({ channel }, ...values)
    }
  })

  const ipcBridge = {
    send: guarded.send,
    invoke: guarded.invoke,
    on(channel: string, listener: Listener) {
      guarded.assertAllowed('on', channel)
      listeners.push({ channel, listener, once: false })
    },
    once(channel: string, listener: Listener) {
      guarded.assertAllowed('once', channel)
      listeners.push({ channel, listener, once: true })
    },
    removeListener(channel: string, listener: Listener) {
      guarded.assertAllowed('removeListener', channel)
      const last = listeners.findLast((entry) => entry.channel === channel && entry.listener === listener)
      listeners = listeners.filter((entry) => entry !== last)
    },
    removeAllListeners(channel: string) {
      guarded.assertAllowed('removeAllListeners', channel)
      listeners = listeners.filter((entry) => entry.channel !== channel)
    },
  }
  const desktopBridge = Object.freeze({ ipcBridge: Object.freeze(ipcBridge), process: Object.freeze({ platform }) })
  Object.defineProperty(globalThis, 'desktopBridge', { value: desktopBridge, enumerable: true })
}
