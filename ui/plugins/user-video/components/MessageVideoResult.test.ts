import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { messageWarning } from '@/constants/toasts'
import { installI18n, updateI18nLocale } from '@/locales'
import { ensureLocaleStore, store } from '@/locales/localeStore'
import type { Message } from '@/types'
import { useUserVideoStore } from '../store/userVideoStore'
import { useVideoCalling } from '../view-logic/openCall'
import MessageVideoResult from './MessageVideoResult.vue'

vi.mock('@/constants/toasts')
vi.mock('../view-logic/openCall')

const show = (extend: Message['extend'], more: object = {}) => {
  ensureLocaleStore().setLocale('en-US')
  const message: Message = {
    id: '7',
    chatId: '2',
    fromId: '1',
    chatType: 'friend',
    messageType: 'video-result',
    extend,
  }
  const card = mount(MessageVideoResult, {
    props: { message, ...more },
    global: { plugins: [store, { install: (app) => void installI18n(app) }] },
  })
  updateI18nLocale('en-US')
  return card
}

test.each([
  { result: false, duration: 90_000, text: 'Missed call' },
  { result: true, duration: undefined, text: '0 min' },
  { result: true, duration: 1, text: '1 min' },
  { result: true, duration: 60_000, text: '1 min' },
  { result: true, duration: 60_001, text: '2 min' },
])('a call of $duration ms, connected: $result, reads "$text"', async ({ text, ...extend }) => {
  const card = show(extend)
  await card.vm.$nextTick()
  expect(card.text()).toBe(text)
})

test('a click calls back with the same media unless a call is running; in histories the card is no button', async () => {
  const card = show({ result: true, video: false, duration: 1 })
  await card.vm.$nextTick()
  expect(card.attributes('aria-label')).toBe('Voice Call')
  await card.trigger('click')
  expect(useVideoCalling).toHaveBeenCalledExactlyOnceWith('2', false)
  useUserVideoStore().updateBusyStatus(true)
  await card.trigger('click')
  expect(messageWarning).toHaveBeenCalledExactlyOnceWith('Already in a call')
  expect(useVideoCalling).toHaveBeenCalledOnce()
  expect(show({ result: true }, { history: true }).element.tagName).toBe('DIV')
})
