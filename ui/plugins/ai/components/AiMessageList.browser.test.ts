import { afterEach, expect, test } from 'vitest'
import { createApp, h, reactive } from 'vue'
import '@/assets/styles/theme.css'
import '@/assets/styles/base.css'
import { installI18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import type { AiMessage } from '../types'
import type { AiChat } from '../view-logic/useAiChat'
import AiMessageList from './AiMessageList.vue'

const PARAGRAPH = `${'Some words of an answer. '.repeat(20)}\n\n`
const message = (place: number): AiMessage => ({
  id: String(place),
  sessionId: 's',
  role: place % 2 ? '1' : '0',
  content: place % 2 ? PARAGRAPH.repeat(4) : 'And then?',
  createTime: '',
})

let close = (): void => {}
afterEach(() => close())
function open(count: number) {
  const shownMessages = Array.from({ length: count }, (_, place) => message(place))
  const chat = reactive({ shownMessages, hasAiConfig: true, isActiveConfigKnown: true, streamingMessageId: '' })
  const app = createApp(() => h(AiMessageList, { chat: chat as unknown as AiChat }))
  app.use(store)
  installI18n(app)
  app.provide(windowControlKey, {} as IWindowControl)
  const place = document.body.appendChild(document.createElement('div'))
  place.style.cssText = 'display: flex; width: 600px; height: 500px'
  app.mount(place)
  close = () => {
    app.unmount()
    place.remove()
  }
  const [list] = place.children
  if (!list) throw new Error('There is no list.')
  const rendered = () => list.querySelectorAll('.foreign-html').length
  return { chat, list, rendered, below: () => Math.round(list.scrollHeight - list.scrollTop - list.clientHeight) }
}

test('a long session opens at its end and renders only the answers near the visible part', async () => {
  const { list, rendered, below } = open(200)
  await expect.poll(rendered).toBeGreaterThan(0)
  await expect.poll(below).toBe(0)
  expect(rendered()).toBeLessThan(10)
  list.scrollTo({ top: 0 })
  await expect.poll(() => list.querySelector('li:nth-child(2) .foreign-html')).not.toBeNull()
  expect(list.scrollTop).toBe(0)
  // Answers that the user has left and returns to are still there.
  list.scrollTo({ top: list.scrollHeight })
  await expect.poll(() => list.querySelector('li:last-child .foreign-html')).not.toBeNull()
})

test('the list follows a growing answer until the user scrolls up', async () => {
  const { chat, list, below } = open(10)
  const answer = chat.shownMessages.at(-1)
  const grow = async (): Promise<void> => {
    const before = list.scrollHeight
    if (answer) answer.content += PARAGRAPH
    await expect.poll(() => list.scrollHeight).toBeGreaterThan(before)
    // Gives the list time to scroll.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  }
  await expect.poll(below).toBe(0)
  await grow()
  expect(below()).toBe(0)

  const hasScrolled = new Promise((resolve) => list.addEventListener('scroll', resolve, { once: true }))
  list.scrollBy({ top: -300 })
  await hasScrolled
  const place = list.scrollTop
  await grow()
  expect(list.scrollTop).toBe(place)

  chat.shownMessages.push(message(10), message(11))
  chat.streamingMessageId = '11'
  await expect.poll(below).toBe(0)
})
