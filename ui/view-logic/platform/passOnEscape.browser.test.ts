import { ElOption, ElSelect } from 'element-plus'
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import FormDialog from '@/components/common/FormDialog.vue'
import { closeMountedApps, mountModalApp } from './mountModalApp'
import { passOnEscape } from './passOnEscape'

afterEach(closeMountedApps)

test('Escape closes the list of a select, then the dialog around it', async () => {
  passOnEscape()
  const change = vi.fn()
  const select = () => h(ElSelect, { ariaLabel: 'Scope' }, () => h(ElOption, { value: 'all' }))
  mountModalApp(defineComponent(() => () => h(FormDialog, { modelValue: true, 'onUpdate:modelValue': change }, select)))
  const field = page.getByRole('combobox', { name: 'Scope' })
  await field.click()
  await expect.element(field).toHaveAttribute('aria-expanded', 'true')
  await userEvent.keyboard('{Escape}')
  await expect.element(field).toHaveAttribute('aria-expanded', 'false')
  expect(change).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  await vi.waitFor(() => expect(change).toHaveBeenCalledExactlyOnceWith(false))
})
