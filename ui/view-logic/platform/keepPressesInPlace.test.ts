import { expect, test, vi } from 'vitest'
import { keepPressesInPlace } from './keepPressesInPlace'

test.each(['mousedown', 'click'])('ignores further %ss of a double or triple click on another element', (type) => {
  keepPressesInPlace()
  document.body.innerHTML = `<button>row</button><button>next row</button><div class="el-overlay"><p>dialog</p></div>
    <button id="next">next</button><button id="next" class="new">next of the new page</button>`
  const pressed = vi.fn()
  document.body.addEventListener(type, ({ target }) => pressed((target as Element).textContent))
  const click = (place: string, detail: number) =>
    document.querySelector(place)?.dispatchEvent(new MouseEvent(type, { detail, bubbles: true }))

  for (const places of [
    ['button', 'button'],
    ['button', 'button + button', 'button + button'],
    ['button', 'p'],
    ['p', 'button'],
    ['#next', '.new', '.new'],
  ]) {
    for (const [index, place] of places.entries()) click(place, index + 1)
  }
  expect(pressed.mock.calls.flat()).toEqual([
    ...['row', 'row', 'row', 'row', 'dialog'],
    ...['next', 'next of the new page', 'next of the new page'],
  ])
})

test.each([
  ['a button of the page', '#row', true],
  ['a text field that got the focus', 'textarea', false],
  ['the question that opened', '.el-overlay button', false],
  ['a menu that opened', '[role=menu] button', true],
])('a second Enter right after the first counts for %s', (_, second, counts) => {
  keepPressesInPlace()
  document.body.innerHTML = `<button id="row">row</button><textarea></textarea>
    <div class="el-overlay"><button>Delete</button></div><div role="menu"><button>Edit</button></div>`
  const press = (place: string) =>
    document
      .querySelector(place)
      ?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }))
  expect(press('button')).toBe(true)
  expect(press(second)).toBe(counts)
})
