import { afterEach, expect, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { defineComponent, h, withKeys } from 'vue'
import FormDialog from '@/components/common/FormDialog.vue'
import { hideInputMethodKeys } from './hideInputMethodKeys'
import { closeMountedApps, mountModalApp } from './mountModalApp'

afterEach(closeMountedApps)

test('Escape and Enter end a composition, and only then act on the dialog around it', async () => {
  hideInputMethodKeys()
  const [close, search] = [vi.fn(), vi.fn()]
  const field = () => h('input', { onKeydown: withKeys(() => search(), ['enter']) })
  mountModalApp(defineComponent(() => () => h(FormDialog, { modelValue: true, 'onUpdate:modelValue': close }, field)))
  await page.getByRole('textbox').click()
  const session = cdp()
  for (const key of ['Escape', 'Enter']) {
    await session.send('Input.imeSetComposition', { text: 'ni', selectionStart: 2, selectionEnd: 2 })
    const press = { key, code: key, windowsVirtualKeyCode: 229 }
    await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...press })
    await session.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 })
    await session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...press })
  }
  expect([search.mock.calls, close.mock.calls]).toEqual([[], []])
  await userEvent.keyboard('{Enter}{Escape}')
  await vi.waitFor(() => expect([search.mock.calls, close.mock.calls]).toEqual([[[]], [[false]]]))
})
