import { expect, test } from 'vitest'
import { type Locator, page, userEvent } from 'vitest/browser'
import { createApp, h, ref } from 'vue'
import { returnFocusToEnabled } from './returnFocusToEnabled'

test('a control that was disabled for a while gets the focus back without scrolling, unless the user has gone on', async () => {
  returnFocusToEnabled()
  const isRunning = ref(false)
  const app = createApp(() => [
    h('button', { disabled: isRunning.value }, 'Save'),
    h('input'),
    h('textarea', { disabled: isRunning.value, title: 'Question' }),
    h('p', { style: 'height: 200vh' }, 'Answer'),
  ])
  app.mount(document.body.appendChild(document.createElement('div')))
  const button = page.getByRole('button', { name: 'Save' })
  const run = async (control: Locator) => {
    ;(control.element() as HTMLElement).focus()
    isRunning.value = true
    await expect.element(control).not.toHaveFocus()
  }
  await run(button)
  scrollTo(0, 500)
  isRunning.value = false
  await expect.element(button).toHaveFocus()
  expect(scrollY).toBe(500)

  await run(button)
  await userEvent.keyboard('{Tab}')
  isRunning.value = false
  await expect.element(button).toBeEnabled()
  await expect.element(page.getByRole('textbox').first()).toHaveFocus()

  const field = page.getByTitle('Question')
  await run(field)
  getSelection()?.selectAllChildren(page.getByText('Answer').element())
  isRunning.value = false
  await expect.element(field).toBeEnabled()
  expect(String(getSelection())).toBe('Answer')
  app.unmount()
})
