import { contextBridge, ipcRenderer } from 'electron'
import { INVOKE_CHANNELS, LISTEN_CHANNELS, SEND_CHANNELS } from './channels'
import { type BridgeAction, exposeDesktopBridge, type GuardedChannel } from './exposeDesktopBridge'

const allowed: Record<BridgeAction, readonly string[]> = {
  send: SEND_CHANNELS,
  invoke: INVOKE_CHANNELS,
  on: LISTEN_CHANNELS,
  once: LISTEN_CHANNELS,
  removeListener: LISTEN_CHANNELS,
  removeAllListeners: LISTEN_CHANNELS,
}

function assertAllowed(action: BridgeAction, channel: string): void {
  if (!allowed[action].includes(channel)) throw new Error(`[bridge] IPC ${action} 通道未授权: ${channel}`)
}

const guarded: GuardedChannel = {
  assertAllowed,
  send(channel, ...values) {
    assertAllowed('send', channel)
    ipcRenderer.send(channel, ...values)
  },
  invoke(channel, ...values) {
    assertAllowed('invoke', channel)
    return ipcRenderer.invoke(channel, ...values)
  },
  listen(deliver) {
    for (const channel of LISTEN_CHANNELS) {
      ipcRenderer.on(channel, (_event, ...values) => deliver(channel, ...values))
    }
  },
}

try {
  if (process.contextIsolated) {
    contextBridge.executeInMainWorld({ func: exposeDesktopBridge, args: [guarded, process.platform] })
  } else {
    exposeDesktopBridge(guarded, process.platform)
  }
} catch (error) {
  console.error('The page has no desktop bridge:', error)
}
