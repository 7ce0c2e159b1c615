import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, ref } from 'vue'
import { useFocusRestoredAfter } from './useFocusRestoredAfter'

test('a button that was disabled for a while gets the focus back', async () => {
  const isRunning = ref(false)
  const app = createApp({
    setup() {
      useFocusRestoredAfter(isRunning)
      return () => h('button', { disabled: isRunning.value }, 'Save')
    },
  })
  app.mount(document.body.appendChild(document.createElement('div')))
  const button = page.getByRole('button', { name: 'Save' })
  ;(button.element() as HTMLElement).focus()
  isRunning.value = true
  await expect.element(button).not.toHaveFocus()
  isRunning.value = false
  await expect.element(button).toHaveFocus()
  app.unmount()
})
