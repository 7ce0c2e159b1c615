import { ElDialog } from 'element-plus'
import { afterEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import VideoTheater from '@/components/chat/message/VideoTheater.vue'
import { closeMountedApps, mountModalApp } from '@/view-logic/platform/mountModalApp'
import FloatingDrawer from './FloatingDrawer.vue'

afterEach(closeMountedApps)

const settings = { size: '60%', label: 'Call', resumeLabel: 'Resume', resumeIcon: '', resumeBottom: '0' }
const field = (name: string) => page.getByLabelText(name, { exact: true })
const openDrawer = () =>
  mountModalApp(() => h(FloatingDrawer, { ...settings, modelValue: true }, () => h('input', { 'aria-label': 'Chat' })))
const openDialog = (name: string) =>
  mountModalApp(() => h(ElDialog, { modelValue: true, width: '90%' }, () => h('input', { 'aria-label': name })))

it('can be used while a dialog is open, and a later one lies above it', async () => {
  openDialog('Before')
  await userEvent.type(field('Before'), 'half')
  openDrawer()
  await userEvent.click(field('Chat'))
  // The dialog takes the keyboard back a moment later.
  await new Promise((resolve) => setTimeout(resolve, 50))
  await userEvent.keyboard('hello')
  await expect.element(field('Chat')).toHaveValue('hello')

  openDialog('After')
  await userEvent.click(field('After'))
})

it('is not hidden by a film', async () => {
  const closeFilm = mountModalApp(() =>
    h(VideoTheater, { src: '', mimeType: 'video/webm', onClose: () => closeFilm() }),
  )
  openDrawer()
  await userEvent.click(field('Chat'))
})
