import { expect, test, vi } from 'vitest'
import { keepDoubleClicksInPlace } from './keepDoubleClicksInPlace'

test('ignores the second click of a double click on another element', () => {
  keepDoubleClicksInPlace()
  document.body.innerHTML = '<button>row</button><button>next row</button><div class="el-overlay"><p>dialog</p></div>'
  const pressed = vi.fn()
  document.body.addEventListener('click', ({ target }) => pressed((target as Element).textContent))
  const click = (place: string, detail: number) =>
    document.querySelector(place)?.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }))

  for (const [first, second] of [
    ['button', 'button'],
    ['button', 'button + button'],
    ['button', 'p'],
    ['p', 'button'],
  ] as const) {
    click(first, 1)
    click(second, 2)
  }
  expect(pressed.mock.calls.flat()).toEqual(['row', 'row', 'row', 'row', 'dialog'])
})
