import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { messageWarning } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { MeetingApi } from '../api/MeetingApi'
import type { MeetingListItem } from '../utils/meetingItems'
import MeetingCard from './MeetingCard.vue'

vi.mock('@/constants/toasts')
afterEach(() => vi.useRealTimers())

const NOW = Date.parse('2026-05-01T10:00')
const HOUR = 3_600_000
function show(more: Partial<MeetingListItem>) {
  vi.useFakeTimers({ now: NOW })
  updateI18nLocale('en-US')
  const meeting: MeetingListItem = {
    id: '1',
    title: 'Weekly',
    host: 'Ann',
    status: 'upcoming',
    mode: 'discussion',
    startTime: NOW,
    endTime: NOW + HOUR,
    ...more,
  }
  return mount(MeetingCard, { props: { meeting, joinable: true }, global: { plugins: [store, i18n] } })
}

test.each([
  ['upcoming', 0, 'Upcoming'],
  ['upcoming', 2 * HOUR, 'Upcoming'],
  ['upcoming', 2 * HOUR + 1, undefined],
  ['upcoming', -1, undefined],
  ['ongoing', -9 * HOUR, 'In progress'],
  ['ended', 9 * HOUR, 'Ended'],
] as const)('a meeting that is %s and begins in %i ms is marked "%s"', (status, wait, mark) => {
  const tag = show({ status, startTime: NOW + wait }).find('.el-tag')
  expect(tag.exists() ? tag.text() : undefined).toBe(mark)
})

test('a card shows five avatars and the number of further participants', () => {
  const participants = Array.from({ length: 7 }, (_, id) => ({ id: String(id), name: id ? `P${id}` : '', avatar: '' }))
  const faces = (count: number) =>
    show({ participants: participants.slice(0, count) })
      .find('.faces')
      .text()
  expect([faces(5), faces(7)]).toEqual(['UPPPP', 'UPPPP+2'])
})

test('joining an ended meeting shows a warning and loads nothing', async () => {
  const load = vi.spyOn(MeetingApi, 'get')
  await show({ status: 'ended' }).findAll('button').at(-1)?.trigger('click')
  expect(messageWarning).toHaveBeenCalledWith('This meeting has ended and cannot be joined')
  expect(load).not.toHaveBeenCalled()
})
