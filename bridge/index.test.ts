import { EventEmitter } from 'node:events'
import { runInNewContext } from 'node:vm'
import { beforeAll, expect, it, vi } from 'vitest'
import { INVOKE_CHANNELS, IpcChannel, LISTEN_CHANNELS, SEND_CHANNELS } from './channels'
import type { DesktopBridge } from './desktopBridge'

// Electron copies values that pass between the worlds, and wraps functions each time.
function cross(value: unknown): unknown {
  if (typeof value === 'function') return (...values: unknown[]) => cross(value(...values.map(cross)))
  if (value instanceof Promise) return value.then(cross)
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, cross(part)]))
}

const host = Object.assign(new EventEmitter(), { send: vi.fn(), invoke: vi.fn() })
const page: { desktopBridge?: DesktopBridge } = {}

vi.mock('electron', () => ({
  ipcRenderer: host,
  contextBridge: {
    executeInMainWorld: ({ func, args }: { func: () => void; args: unknown[] }) =>
      runInNewContext(`(${func})`, page)(...args.map(cross)),
  },
}))

beforeAll(async () => {
  vi.stubGlobal('process', { ...process, contextIsolated: true, platform: 'darwin' })
  await import('./index')
})

const bridge = () => {
  if (!page.desktopBridge) throw new Error('The page has no bridge')
  return page.desktopBridge.ipcBridge
}

it('removes only the given listener', () => {
  const heard: string[] = []
  const kept = () => heard.push('kept')
  const removed = () => heard.push('removed')
  bridge().on(IpcChannel.FOCUS, kept)
  bridge().on(IpcChannel.FOCUS, removed)
  bridge().once(IpcChannel.FOCUS, () => heard.push('once'))
  bridge().removeListener(IpcChannel.FOCUS, removed)
  bridge().removeListener(IpcChannel.BLUR, kept)

  host.emit(IpcChannel.FOCUS, {})
  host.emit(IpcChannel.FOCUS, {})
  expect(heard).toEqual(['kept', 'once', 'kept'])

  bridge().removeAllListeners(IpcChannel.FOCUS)
  host.emit(IpcChannel.FOCUS, {})
  expect(heard).toHaveLength(3)
})

it('passes arguments, replies and events', async () => {
  host.invoke.mockResolvedValue('token')
  const onProgress = vi.fn()
  bridge().on(IpcChannel.DOWNLOAD_PROGRESS, onProgress)
  host.emit(IpcChannel.DOWNLOAD_PROGRESS, {}, 'http://a/1', 'a.pdf', 1, 2, 'progress')
  bridge().send(IpcChannel.REVEAL_FILE, 'http://a/1', undefined, '7')

  expect(onProgress).toHaveBeenCalledWith(expect.anything(), 'http://a/1', 'a.pdf', 1, 2, 'progress')
  expect(host.send).toHaveBeenCalledWith(IpcChannel.REVEAL_FILE, 'http://a/1', undefined, '7')
  expect(await bridge().invoke(IpcChannel.WINDOW_TOKEN)).toBe('token')
  expect(page.desktopBridge?.process.platform).toBe('darwin')
})

it('throws for every channel that is not on the list of the operation', () => {
  const lists = {
    send: SEND_CHANNELS,
    invoke: INVOKE_CHANNELS,
    on: LISTEN_CHANNELS,
    once: LISTEN_CHANNELS,
    removeListener: LISTEN_CHANNELS,
    removeAllListeners: LISTEN_CHANNELS,
  }
  host.send.mockClear()
  host.invoke.mockClear()
  for (const [action, list] of Object.entries(lists)) {
    const refused = Object.values(IpcChannel).filter((channel) => !(list as readonly string[]).includes(channel))
    for (const channel of [...refused, 'constructor']) {
      const operation = (bridge() as unknown as Record<string, (...values: unknown[]) => void>)[action]
      expect(() => operation?.(channel, () => {})).toThrow(`[bridge] IPC ${action} 通道未授权: ${channel}`)
    }
  }
  expect(host.send).not.toHaveBeenCalled()
  expect(host.invoke).not.toHaveBeenCalled()
})
