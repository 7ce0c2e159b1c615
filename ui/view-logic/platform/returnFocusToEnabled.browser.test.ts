import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, ref } from 'vue'
import { returnFocusToEnabled } from './returnFocusToEnabled'

test('a button that was disabled for a while gets the focus back without scrolling, unless the user has gone on', async () => {
  returnFocusToEnabled()
  const isRunning = ref(false)
  const app = createApp(() => [
    h('button', { disabled: isRunning.value }, 'Save'),
    h('input'),
    h('p', { style: 'height: 200vh' }),
  ])
  app.mount(document.body.appendChild(document.createElement('div')))
  const button = page.getByRole('button', { name: 'Save' })
  const run = async () => {
    ;(button.element() as HTMLElement).focus()
    isRunning.value = true
    await expect.element(button).not.toHaveFocus()
  }
  await run()
  scrollTo(0, 500)
  isRunning.value = false
  await expect.element(button).toHaveFocus()
  expect(scrollY).toBe(500)

  await run()
  await userEvent.keyboard('{Tab}')
  isRunning.value = false
  await expect.element(button).toBeEnabled()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  app.unmount()
})
