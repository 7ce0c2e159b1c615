import { afterEach, expect, it, vi } from 'vitest'
import { IpcChannel } from '@/enum'
import { StorageService } from './storage'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('makes the host write drafts to the disk once a second, and does nothing for received messages', () => {
  vi.useFakeTimers()
  const send = vi.fn()
  vi.stubGlobal('desktopBridge', { ipcBridge: { send } })
  const sentAfter = (change: () => void): unknown[] => {
    send.mockClear()
    change()
    vi.advanceTimersByTime(1000)
    return send.mock.calls.flat()
  }

  expect(sentAfter(() => StorageService.writeLocal('chat', '{"chatLastMessage":{}}'))).toEqual([])
  expect(
    sentAfter(() => {
      for (const text of ['a', 'ab', 'abc']) StorageService.writeLocal('tiq-chat-draft:1:group:2', text)
    }),
  ).toEqual([IpcChannel.FLUSH_STORAGE])
  expect(sentAfter(() => StorageService.removeLocal('tiq-chat-draft:1:group:2'))).toEqual([IpcChannel.FLUSH_STORAGE])
})
