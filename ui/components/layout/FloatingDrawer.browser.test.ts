import { ElDialog } from 'element-plus'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import '@/assets/styles/theme.css'
import VideoTheater from '@/components/chat/message/VideoTheater.vue'
import { closeMountedApps, mountModalApp } from '@/view-logic/platform/mountModalApp'
import FloatingDrawer from './FloatingDrawer.vue'

afterEach(closeMountedApps)

const settings = { size: '60%', label: 'Call', resumeLabel: 'Resume', resumeIcon: '', resumeBottom: '0' }
const field = (name: string) => page.getByLabelText(name, { exact: true })
const openDrawer = () =>
  mountModalApp(() =>
    h(FloatingDrawer, { ...settings, modelValue: true }, () => [
      h('button', 'Mute'),
      h('input', { 'aria-label': 'Chat' }),
    ]),
  )
const openDialog = (name: string) =>
  mountModalApp(() => h(ElDialog, { modelValue: true, width: '90%' }, () => h('input', { 'aria-label': name })))
/** A dialog takes the keyboard back a moment after it was lost. */
const settle = () => new Promise((resolve) => setTimeout(resolve, 50))

it('can be used above an open dialog, where writing goes on, and below a later one', async () => {
  openDialog('Before')
  await userEvent.type(field('Before'), 'half')
  openDrawer()
  await userEvent.click(page.getByRole('button', { name: 'Mute' }))
  await settle()
  await userEvent.keyboard(' a word')
  await expect.element(field('Before')).toHaveValue('half a word')

  await userEvent.click(field('Chat'))
  await settle()
  await userEvent.keyboard('hello')
  await expect.element(field('Chat')).toHaveValue('hello')

  openDialog('After')
  await userEvent.click(field('After'))
})

it('is not hidden by a film', async () => {
  const close = vi.fn()
  mountModalApp(() => h(VideoTheater, { src: '', mimeType: 'video/webm', onClose: close }))
  openDrawer()
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce())
})
