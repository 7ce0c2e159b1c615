import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { messageError } from '@/constants/toasts'
import { ChatType, IpcChannel } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import { chatInputContextKey } from '@/view-logic/chat/chatInputContext'
import { uploadChatFile } from '@/view-logic/upload/uploadChatFile'
import { useScreenshot } from './useScreenshot'

vi.mock('@/constants/toasts')
vi.mock('@/view-logic/upload/uploadChatFile')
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
const openChat = (id: string) => void useChatStore().openChat({ id, type: ChatType.FRIEND, name: id, avatar: '' })

beforeEach(() => {
  vi.clearAllMocks()
  canSendMessage.mockReturnValue(true)
  useTextAreaStore().setMessageTextArea(document.createElement('div'))
  openChat('first')
  const button = { setup: () => void useScreenshot(), render: () => null }
  mount(button, { global: { provide: { [chatInputContextKey as symbol]: { canSendMessage } } } })
})

const press = (key: string, more = {}) => window.dispatchEvent(new KeyboardEvent('keydown', { key, ...more }))

it('Ctrl+B starts one capture, even while held down, and none if the user may not send', () => {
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

it('sends the image to the chat where the capture started, even if another one is open now', async () => {
  press('b', { ctrlKey: true })
  openChat('second')
  receive({}, 'data:image/png;base64,AQ==')
  await vi.waitFor(() => expect(uploadChatFile).toHaveBeenCalledOnce())
  expect(uploadChatFile).toHaveBeenCalledWith(expect.objectContaining({ id: 'first' }), expect.any(File), 'image')
})

it('reports a failed capture', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  press('b', { ctrlKey: true })
  receive({}, '')
  await vi.waitFor(() => expect(messageError).toHaveBeenCalledWith('截图处理失败'))
})
