import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { messageError } from '@/constants/toasts'
import { IpcChannel } from '@/enum'
import { chatInputContextKey } from '@/view-logic/chat/chatInputContext'
import { useScreenshot } from './useScreenshot'

vi.mock('@/constants/toasts')
enableAutoUnmount(afterEach)

const send = vi.fn()
let receive: (delivery: unknown, imageDataUrl: string) => void
vi.stubGlobal('desktopBridge', {
  ipcBridge: {
    send,
    on: vi.fn(),
    once: (_channel: string, listener: typeof receive) => (receive = listener),
    removeListener: vi.fn(),
    removeAllListeners: vi.fn(),
  },
})
const canSendMessage = vi.fn()

beforeEach(() => {
  vi.clearAllMocks()
  canSendMessage.mockReturnValue(true)
  const button = { setup: () => void useScreenshot(), render: () => null }
  mount(button, { global: { provide: { [chatInputContextKey as symbol]: { canSendMessage } } } })
})

const press = (key: string, more = {}) => window.dispatchEvent(new KeyboardEvent('keydown', { key, ...more }))

it('starts once for Ctrl+B, however long it is held down, and never where nothing can be sent', () => {
  press('b')
  press('B', { ctrlKey: true, shiftKey: true })
  expect(send).not.toHaveBeenCalled()
  press('b', { ctrlKey: true })
  press('b', { ctrlKey: true, repeat: true })
  expect(send.mock.calls).toEqual([[IpcChannel.START_CAPTURE, true]])

  canSendMessage.mockReturnValue(false)
  press('b', { ctrlKey: true })
  expect(send).toHaveBeenCalledOnce()
})

it.each([
  ['finds no open chat', 'data:image/png;base64,AQ=='],
  ['could not be taken', ''],
])('tells the user when a picture %s', async (_, imageDataUrl) => {
  vi.spyOn(console, 'error').mockReturnValue()
  press('b', { ctrlKey: true })
  receive({}, imageDataUrl)
  await vi.waitFor(() => expect(messageError).toHaveBeenCalledWith('截图处理失败'))
})
