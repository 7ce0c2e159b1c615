import { ElForm, ElFormItem, ElInput } from 'element-plus'
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { ensureLocaleStore } from '@/locales/localeStore'
import { closeMountedApps, mountModalApp } from '@/view-logic/platform/mountModalApp'
import FormDialog from './FormDialog.vue'

afterEach(closeMountedApps)

test('Enter does not reload the page, "confirm" leaves the dialog open, "cancel" closes it', async () => {
  ensureLocaleStore().setLocale('en-US')
  const heard: string[] = []
  const leave = vi.fn()
  window.addEventListener('submit', (event) => leave(event.defaultPrevented), { once: true })
  const isOpen = ref(true)
  const view = defineComponent(
    () => () =>
      h(
        FormDialog,
        {
          modelValue: isOpen.value,
          'onUpdate:modelValue': (open: boolean) => {
            heard.push(`open: ${open}`)
            isOpen.value = open
          },
          title: 'Rename',
          showDefaultFooter: true,
          onConfirm: () => heard.push('confirm'),
          onCancel: () => heard.push('cancel'),
        },
        () => h(ElForm, () => h(ElFormItem, { label: 'Name' }, () => h(ElInput, { modelValue: 'Ann' }))),
      ),
  )
  mountModalApp(view)
  await userEvent.type(page.getByRole('textbox'), '{Enter}')
  expect(leave).toHaveBeenCalledExactlyOnceWith(true)
  await page.getByRole('button', { name: 'OK' }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(heard).toEqual(['confirm', 'cancel', 'open: false'])
})

test('the focus stays in the dialog when the pressed button is disabled', async () => {
  const behind = document.body.appendChild(document.createElement('button'))
  const isSaving = ref(false)
  const save = (): void => {
    isSaving.value = true
  }
  mountModalApp(
    defineComponent(
      () => () =>
        h(FormDialog, {
          modelValue: true,
          showDefaultFooter: true,
          confirmLoading: isSaving.value,
          onConfirm: save,
        }),
    ),
  )
  const button = page.getByRole('button', { name: 'OK' })
  await expect.element(button).toBeVisible()
  ;(button.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(button).toBeDisabled()
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement?.closest('.el-dialog')).toBeTruthy()
  behind.remove()
})

test('a click takes the focus from a field whose clear button disappears with it', async () => {
  const fields = () => [
    h(ElInput, { modelValue: 'Ann', type: 'textarea', clearable: true }),
    h(ElInput, { modelValue: '', placeholder: 'Phone' }),
  ]
  mountModalApp(defineComponent(() => () => h(FormDialog, { modelValue: true, title: 'Friend' }, fields)))
  await page.getByRole('textbox').first().click()
  const phone = page.getByPlaceholder('Phone')
  await phone.click()
  await expect.element(phone).toHaveFocus()
})
