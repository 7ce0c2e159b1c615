import { ElDialog } from 'element-plus'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h } from 'vue'
import '@/assets/styles/base.css'
import '@/assets/styles/theme.css'
import { showContextMenu } from './showContextMenu'

const chosen = vi.fn<(label: string) => void>()
const labels = ['Forward', 'Favorite', 'Quote']
const open = (event: MouseEvent) =>
  showContextMenu(
    event,
    labels.map((label) => ({ label, onClick: () => chosen(label) })),
  )

const app = createApp(() =>
  h(ElDialog, { modelValue: true, title: 'Chat history' }, () => [
    h('button', { onContextmenu: open }, 'A message'),
    h('button', 'Another'),
  ]),
)
app.mount(document.body.appendChild(document.createElement('div')))
const message = page.getByRole('button', { name: 'A message' })
const menu = page.getByRole('menu')

afterEach(() => chosen.mockClear())

it('works by keyboard, also above a dialog, and returns the focus', async () => {
  await message.click({ button: 'right' })
  await expect.element(menu).toHaveFocus()
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{ArrowDown}{Enter}')
  expect(chosen).toHaveBeenCalledExactlyOnceWith('Favorite')
  await expect.element(message).toHaveFocus()

  await message.click({ button: 'right' })
  await userEvent.keyboard('{Escape}')
  await expect.element(menu).not.toBeInTheDocument()
  await expect.element(page.getByRole('dialog')).toBeVisible()
})

it('stays within the window and closes on a click elsewhere', async () => {
  const corner = { clientX: innerWidth - 1, clientY: innerHeight - 1 }
  message.element().dispatchEvent(new MouseEvent('contextmenu', { ...corner, bubbles: true }))
  await expect
    .poll(() => {
      const { right, bottom } = menu.element().getBoundingClientRect()
      return right <= innerWidth && bottom <= innerHeight
    })
    .toBe(true)
  await page.getByRole('button', { name: 'Another' }).click()
  await expect.element(menu).not.toBeInTheDocument()
  expect(chosen).not.toHaveBeenCalled()
})
