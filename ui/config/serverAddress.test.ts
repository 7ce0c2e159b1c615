import { expect, test, vi } from 'vitest'
import { IpcChannel } from '@/enum'

test('the desktop host learns of the server before the first request, and of each change', async () => {
  const send = vi.fn()
  vi.stubGlobal('desktopBridge', { ipcBridge: { send } })
  localStorage.setItem('ip', 'first')
  const { setIp } = await import('./serverAddress')
  setIp('second')
  expect(send.mock.calls).toEqual([
    [IpcChannel.SERVER_ADDRESS, expect.stringContaining('//first:')],
    [IpcChannel.SERVER_ADDRESS, expect.stringContaining('//second:')],
  ])
})
