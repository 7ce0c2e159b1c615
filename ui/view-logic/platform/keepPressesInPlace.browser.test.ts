import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { updateI18nLocale } from '@/locales'
import { askToConfirm } from './askToConfirm'
import { keepPressesInPlace } from './keepPressesInPlace'

updateI18nLocale('en-US')
keepPressesInPlace()

/** Presses a button by holding Enter long enough for the key to repeat in what the button opens. */
async function holdEnter(open: () => void): Promise<void> {
  const button = document.body.appendChild(document.createElement('button'))
  button.addEventListener('click', open)
  button.focus()
  // Without the other key it would be a double press.
  await userEvent.keyboard('{Shift}{Enter>200/}')
  button.remove()
}

test('a held Enter opens one question and leaves the answer to the next press', async () => {
  const answer = vi.fn()
  await holdEnter(() => void askToConfirm({ text: 'Really?' }).then(answer))
  await expect.element(page.getByRole('button', { name: 'OK' })).toHaveFocus()
  expect(answer).not.toHaveBeenCalled()
  // A press right after the first one is ignored, too.
  const press = async () => {
    await userEvent.keyboard('{Enter}')
    return answer.mock.calls
  }
  await expect.poll(press).toEqual([[true]])
})

test('a held Enter writes lines only into the field where it was pressed', async () => {
  const field = document.body.appendChild(document.createElement('textarea'))
  await holdEnter(() => field.focus())
  expect(field.value).toBe('')
  await userEvent.keyboard('{Shift}{Enter>3/}')
  expect(field.value).toBe('\n\n\n')
  field.remove()
})
