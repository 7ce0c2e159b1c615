import { ElDialog } from 'element-plus'
import { afterEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { closeMountedApps, mountModalApp } from '@/view-logic/platform/mountModalApp'
import FloatingDrawer from './FloatingDrawer.vue'

afterEach(closeMountedApps)

const drawer = { size: '60%', label: 'Call', resumeLabel: 'Resume', resumeIcon: '', resumeBottom: '0' }

it('can be used while a dialog is open, and a later dialog lies above it', async () => {
  const openDialog = (name: string) =>
    mountModalApp({
      render: () => h(ElDialog, { modelValue: true, width: '90%' }, () => h('input', { 'aria-label': name })),
    })
  const isExpanded = ref(true)
  openDialog('Before')
  await userEvent.type(page.getByLabelText('Before'), 'half')
  mountModalApp({
    render: () =>
      h(
        FloatingDrawer,
        {
          ...drawer,
          modelValue: isExpanded.value,
          'onUpdate:modelValue': (value: boolean) => {
            isExpanded.value = value
          },
        },
        () => h('input', { 'aria-label': 'Chat' }),
      ),
  })
  await userEvent.click(page.getByLabelText('Chat'))
  // The dialog takes the keyboard back a moment later.
  await new Promise((resolve) => setTimeout(resolve, 50))
  await userEvent.keyboard('hello')
  await expect.element(page.getByLabelText('Chat')).toHaveValue('hello')

  openDialog('After')
  await userEvent.click(page.getByLabelText('After'))
})
