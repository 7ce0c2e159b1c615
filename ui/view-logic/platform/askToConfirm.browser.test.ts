import { ElMessageBox } from 'element-plus'
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '@/assets/styles/theme.css'
import { updateI18nLocale } from '@/locales'
import { askToConfirm } from './askToConfirm'

updateI18nLocale('en-US')
const text = 'Really?'
const button = (name: string) => page.getByRole('button', { name })
const changePage = () => globalThis.dispatchEvent(new Event('hashchange'))

test.each<[string, boolean, () => unknown]>([
  ['OK', true, () => button('OK').click()],
  ['Cancel', false, () => button('Cancel').click()],
  ['another page', false, changePage],
  ['a sign-out', false, () => ElMessageBox.close()],
])('%s answers %s', async (_, answer, act) => {
  const asked = askToConfirm({ text })
  await expect.element(page.getByText(text)).toBeVisible()
  await act()
  expect(await asked).toBe(answer)
})

test('only its buttons answer a lasting question, not Enter, the backdrop or a page change', async () => {
  const asked = askToConfirm({ text, isLasting: true })
  await expect.element(button('OK')).toBeVisible()
  changePage()
  await userEvent.keyboard('{Enter}')
  await userEvent.click(document.querySelector('.el-overlay-message-box') as Element, { position: { x: 5, y: 5 } })
  await new Promise((resolve) => setTimeout(resolve, 400))
  await button('OK').click()
  expect(await asked).toBe(true)
})
