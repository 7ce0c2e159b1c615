import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { FetchRequest } from '@/api/FetchRequest'
import { UploadApi } from '@/api/UploadApi'
import { messageError } from '@/constants/toasts'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { UploadFileInfo } from '@/types'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import FileUpload from './FileUpload.vue'

vi.mock('@/constants/toasts')

it('accepts the same file again after a failed upload, which marks only its own message as failed', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(UploadApi, 'registerNotice').mockResolvedValue(undefined)
  vi.spyOn(UploadApi, 'preUpload').mockResolvedValue({ url: 'x', fileExt: 'pdf', uploaded: false } as UploadFileInfo)
  vi.spyOn(FetchRequest, 'upload').mockRejectedValueOnce(new Error('no room')).mockResolvedValue(undefined)
  useUserStore().setUser({ id: '1', name: 'Me' })
  const isAllowed = vi.fn(() => true)
  mountModalApp(FileUpload, {
    label: 'File',
    messageType: 'file',
    fileTypes: ['pdf'],
    chat: { id: 'f', name: 'Friend', avatar: '', type: 'friend' },
    beforeUploadGuard: isAllowed,
  })
  const picker = page.elementLocator(document.querySelector('input') as HTMLInputElement)
  const choose = (name: string): Promise<void> => userEvent.upload(picker, new File(['x'], name))
  const states = (): unknown[] =>
    useChatStore().chatMessage.f?.map(({ messageType, extend, localStatus }) => [
      messageType,
      extend?.fileName,
      localStatus,
    ]) ?? []

  await choose('a.exe')
  expect(messageError).toHaveBeenLastCalledWith(expect.stringContaining('pdf'))
  isAllowed.mockReturnValueOnce(false)
  await choose('a.pdf')
  expect(states()).toEqual([])

  await choose('a.pdf')
  await vi.waitFor(() => expect(states()).toEqual([['file', 'a.pdf', 'failed']]))
  expect(messageError).toHaveBeenLastCalledWith('no room')
  await choose('a.pdf')
  await vi.waitFor(() =>
    expect(states()).toEqual([
      ['file', 'a.pdf', 'failed'],
      ['file', 'a.pdf', 'sending'],
    ]),
  )
})
