import { expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { hookTranslate } from '@/locales'
import { copyImageToClipboard, copyTextToClipboard } from './clipboard'

it('copies text without the clipboard API', async () => {
  const copied = new Promise<string | undefined>((resolve) =>
    document.addEventListener('copy', () => resolve(getSelection()?.toString()), { once: true }),
  )
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(undefined as unknown as Clipboard)
  // Browsers copy only during a user's action.
  document.addEventListener('keydown', () => copyTextToClipboard('two\nlines'), { once: true })
  await userEvent.keyboard('c')
  expect(await copied).toBe('two\nlines')
  expect(document.querySelector('textarea')).toBeNull()
})

it('shows a translated error if the browser refuses the image', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const write = () => Promise.reject(new DOMException('Document is not focused.', 'NotAllowedError'))
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue({ write } as unknown as Clipboard)
  await copyImageToClipboard(document.createElement('canvas').toDataURL())
  expect(document.querySelector('[role=alert]')?.textContent).toBe(
    hookTranslate('chat.contextMenu.messages.imageCopyFailed'),
  )
})
