import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { i18n, updateI18nLocale } from '@/locales'
import type { Message } from '@/types'
import MessageMeeting from './MessageMeeting.vue'

const start = new Date(2026, 2, 5, 9, 5).getTime()
const people = [
  { id: '1', name: '' },
  { id: '2', name: 'Ann' },
  { id: '3', name: 'Bob' },
]

test.each([
  [
    { mode: 'LIVE ', startTime: start, endTime: start + 1_800_000, masterId: '3' },
    ['Live', '2026-03-05 09:05 · 30 min', 'Bob'],
  ],
  [{ mode: '0', startTime: start, endTime: start - 1, masterId: '1' }, ['Discussion', '2026-03-05 09:05', 'Ann']],
  [{ mode: '2', masterId: '9' }, [undefined, '--', 'Ann']],
])('the card of %o', (meeting, shown) => {
  updateI18nLocale('en-US')
  const message = { id: '5', fromId: '2', chatId: '2', chatType: 'friend', extend: { ...meeting, userList: people } }
  const card = mount(MessageMeeting, { props: { message: message as unknown as Message }, global: { plugins: [i18n] } })
  const [time, host, participants] = card.findAll('p').map((row) => row.text().replace(/^\w+:/, ''))
  const chip = card.find('.el-tag')
  expect([chip.exists() ? chip.text() : undefined, time, host]).toEqual(shown)
  expect(participants).toBe('Ann、Bob')
})
