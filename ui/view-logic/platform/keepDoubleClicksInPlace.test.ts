import { expect, test, vi } from 'vitest'
import { keepDoubleClicksInPlace } from './keepDoubleClicksInPlace'

test('the second half of a double click counts only where the first one was', () => {
  keepDoubleClicksInPlace()
  document.body.innerHTML = '<button>page</button><div class="el-overlay"><button>dialog</button></div>'
  const pressed = vi.fn()
  const [page, dialog] = [...document.querySelectorAll('button')].map((button) => {
    button.addEventListener('click', () => pressed(button.textContent))
    return (detail: number) => button.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }))
  })
  page?.(1)
  dialog?.(2)
  dialog?.(1)
  dialog?.(2)
  page?.(2)
  expect(pressed.mock.calls.flat()).toEqual(['page', 'dialog', 'dialog'])
})
