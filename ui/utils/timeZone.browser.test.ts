import { afterEach, expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { computed } from 'vue'
import { matchTimeRange } from '@/plugins/meeting/utils/meetingStatus'
import { formatDate } from './formatDate'
import { formatDateTime } from './formatTimeDivider'

const travelTo = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId })

afterEach(async () => {
  vi.useRealTimers()
  await travelTo('')
})

test('shown times follow the user into another time zone within a minute', async () => {
  await travelTo('Asia/Shanghai')
  const time = Date.UTC(2025, 0, 1, 1, 5)
  vi.useFakeTimers({ now: time })
  const shown = computed(() => [formatDateTime(time, 'en-US'), formatDate(time)])
  expect(shown.value).toEqual(['01/01/2025, 09:05', '09:05'])
  await travelTo('America/New_York')
  vi.advanceTimersByTime(60_000)
  expect(shown.value).toEqual(['12/31/2024, 20:05', '20:05'])
})

test('a meeting late on the day that has 25 hours is one of today', async () => {
  await travelTo('Europe/Berlin')
  const at = (hour: number, minute = 0): number => new Date(2026, 9, 25, hour, minute).getTime()
  vi.useFakeTimers({ now: at(9) })
  const days = ['today', 'week', 'month'] as const
  expect(days.filter((range) => matchTimeRange(range, at(23, 30)))).toEqual(days)
  expect(matchTimeRange('today', at(24))).toBe(false)
})
