import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import '@/assets/styles/theme.css'
import { toast } from './toasts'

test('a notice can be closed and its buttons pressed, and a click on its text reaches what is below', async () => {
  const below = document.body.appendChild(document.createElement('main'))
  below.style.cssText = 'position: fixed; inset: 0'
  const open = vi.fn()
  const text = h('p', ['1 file failed ', h('button', { onClick: open }, 'Open')])
  toast('warning', text, { duration: 0, showClose: true })
  await page.getByRole('button', { name: 'Open' }).click()
  expect(open).toHaveBeenCalledOnce()

  const notice = page.getByRole('alert')
  const { left, top } = notice.getByText('1 file failed').element().getBoundingClientRect()
  expect(document.elementFromPoint(left + 5, top + 5)).toBe(below)
  await userEvent.click(notice.element().querySelector('.el-message__closeBtn') as Element)
  await expect.element(notice).not.toBeInTheDocument()
})
