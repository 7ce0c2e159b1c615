import { afterEach, expect, test } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import { createSanitizeOptions } from '@/utils/sanitize'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import LongHtml from './LongHtml.vue'

let unmount = (): void => {}
afterEach(() => unmount())

test('a long text shows its beginning at once and the rest later, and keeps what it shows while it grows', async () => {
  const paragraph = `<p>${'Some words. '.repeat(100)}</p>`
  const html = ref(`${paragraph.repeat(200)}<p>The end</p>`)
  const options = createSanitizeOptions(['p'], [])
  const app = createApp(() => h(LongHtml, { html: html.value, options }))
  app.provide(windowControlKey, {} as IWindowControl)
  const place = document.body.appendChild(document.createElement('div'))
  app.mount(place)
  unmount = () => {
    app.unmount()
    place.remove()
  }
  const paragraphs = (): Element[] =>
    [...place.querySelectorAll('.foreign-html')].flatMap((part) => [...(part.shadowRoot?.querySelectorAll('p') ?? [])])
  await nextTick()
  const before = paragraphs()
  expect(before.length).toBeGreaterThan(10)
  expect(before.length).toBeLessThan(100)
  await expect.poll(() => paragraphs().at(-1)?.textContent).toBe('The end')
  const all = paragraphs()
  expect(all).toHaveLength(201)

  html.value += paragraph.repeat(50)
  await nextTick()
  expect(paragraphs().slice(0, 201)).toEqual(all)
  await expect.poll(() => paragraphs().length).toBe(251)
  expect(paragraphs()[0]).toBe(before[0])
})
