import { beforeEach, expect, it, vi } from 'vitest'
import { IpcChannel } from '@/enum'
import type { IWindowControl } from './IWindowControl'

const sent: unknown[][] = []
const listeners = new Map<string, (...values: unknown[]) => void>()
vi.stubGlobal('desktopBridge', {
  ipcBridge: {
    send: (...message: unknown[]) => sent.push(message),
    on: (channel: string, listener: () => void) => listeners.set(channel, listener),
    removeListener: (channel: string) => listeners.delete(channel),
    removeAllListeners: (channel: string) => listeners.delete(channel),
  },
})
for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
const { default: control } = (await import('./useWindowControl')) as { default: IWindowControl }

beforeEach(() => {
  sent.length = 0
  localStorage.clear()
})

it('sends requests to the host with the id of the current user', () => {
  localStorage.setItem('user', JSON.stringify({ user: { id: '7' } }))
  control.saveCloudFileToLocal?.('http://a/1', 'A/B/x.pdf', 'hash', [
    { id: '1', path: 'A' },
    { id: '2', path: 'A/B' },
  ])
  localStorage.setItem('user', 'not JSON')
  control.openDirectory('http://a/1')
  control.openWindow('/help', { width: 1000 })
  control.openAppWindow('/checkLogin', { accessToken: 't' })

  expect(sent).toEqual([
    [IpcChannel.SAVE_LOCALLY, 'http://a/1', 'A/B/x.pdf', 'hash', '7', undefined],
    [IpcChannel.RECORD_FOLDER, '1', 'A', '7'],
    [IpcChannel.RECORD_FOLDER, '2', 'A/B', '7'],
    [IpcChannel.REVEAL_FILE, 'http://a/1', undefined, undefined],
    [IpcChannel.OPEN_ROUTER_WINDOW, { url: '/help', options: { width: 1000, height: 600 } }],
    [IpcChannel.OPEN_APP_WINDOW, { url: '/checkLogin', options: { width: 800, height: 600, accessToken: 't' } }],
  ])
})

it('sends nothing if a required argument is missing', () => {
  control.openURL(' ')
  control.notification({ content: '' })
  control.saveFileToLocal('http://a/1', ' ')
  control.saveCloudFileToLocal?.('', 'x.pdf', '', [{ id: '1', path: 'A' }])
  control.openFile('http://a/1', '')
  control.openDirectory('')
  control.updateFolderIndex('1', '')
  control.openWindow('')
  expect(sent).toEqual([])
})

it('passes host events to the current handlers until cleanup', () => {
  const onMessage = vi.fn()
  const onDownload = vi.fn()
  control.init()
  control.setMessageHandler(onMessage)
  control.setDownloadHandler(onDownload)
  listeners.get(IpcChannel.RESULT_MESSAGE)?.({}, 'error', 'Disk full')
  listeners.get(IpcChannel.DOWNLOAD_COMPLETE)?.({}, 'http://a/1', 'x.pdf')
  expect(onMessage).toHaveBeenCalledExactlyOnceWith('error', 'Disk full')
  expect(onDownload).toHaveBeenCalledExactlyOnceWith('http://a/1', 'x.pdf')
  for (const status of ['start', 'progress', 'complete', 'error']) {
    listeners.get(IpcChannel.DOWNLOAD_PROGRESS)?.({}, 'http://a/2', status, 0, 0, status)
  }
  expect(onDownload.mock.calls.slice(1)).toEqual([
    ['http://a/2', 'complete'],
    ['http://a/2', 'error'],
  ])

  control.onFocus(() => {})
  control.cleanup()
  expect(listeners.size).toBe(0)
})
