export type BridgeAction = 'send' | 'invoke' | 'on' | 'once' | 'removeListener' | 'removeAllListeners'

/** What the preload script does for the page. The checks stay there, where the page's scripts can't interfere. */
export interface GuardedChannel {
  assertAllowed(action: BridgeAction, channel: string): void
  send(channel: string, ...values: unknown[]): void
  invoke(channel: string, ...values: unknown[]): Promise<unknown>
  listen(deliver: (channel: string, ...values: unknown[]) => void): void
}

/**
 * Defines `desktopBridge` in the page's JavaScript world. Listeners are stored there too: Electron wraps a function
 * each time it passes between the worlds, so the preload script couldn't find the one to remove.
 * Electron passes this function as source text: it must not use anything from outside its body.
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
