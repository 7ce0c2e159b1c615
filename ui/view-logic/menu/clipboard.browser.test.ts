import { expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { copyTextToClipboard } from './clipboard'

it('copies text also where the page has no clipboard of its own', async () => {
  const copied = new Promise<string | undefined>((resolve) =>
    document.addEventListener('copy', () => resolve(getSelection()?.toString()), { once: true }),
  )
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(undefined as unknown as Clipboard)
  // The browser copies for its user only.
  document.addEventListener('keydown', () => copyTextToClipboard('two\nlines'), { once: true })
  await userEvent.keyboard('c')
  expect(await copied).toBe('two\nlines')
  expect(document.querySelector('textarea')).toBeNull()
})
