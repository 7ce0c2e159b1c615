import { afterEach, expect, test, vi } from 'vitest'
import { formatMeetingPeriod, isMeetingEnded, mapMeetingStatus, matchTimeRange } from './meetingStatus'

const [past, future] = [1000, Date.now() + 60_000]

afterEach(() => vi.useRealTimers())

test.each([
  { status: '0', shown: 'upcoming' },
  { status: '1', shown: 'ongoing' },
  { status: '2', shown: 'ended' },
  { status: '1', endStatus: '1', shown: 'ended' },
  { status: undefined, start: future, shown: 'upcoming' },
  { status: '7', start: past, shown: 'ongoing' },
])('a meeting of status $status and end status $endStatus is $shown', ({ status, endStatus, start, shown }) => {
  expect(mapMeetingStatus(status, start, undefined, endStatus)).toBe(shown)
  expect(isMeetingEnded(status, endStatus)).toBe(shown === 'ended')
})

test('a period is empty unless start and end are known', () => {
  expect(formatMeetingPeriod(0, future)).toBe('')
  expect(formatMeetingPeriod(past, future, 'en-US')).toMatch(/^\d\d\/\d\d\/1970, .+ ~ \d\d\/\d\d\/\d{4}, /)
})

test('time filters use local days, and weeks end on Sunday', () => {
  const at = (day: number, hour = 0, minute = 0): number => new Date(2026, 4, day, hour, minute).getTime()
  vi.useFakeTimers({ now: at(31, 15) })
  const isWithin = (time?: number) => (['today', 'week', 'month'] as const).filter((days) => matchTimeRange(days, time))
  expect(isWithin(at(31))).toEqual(['today', 'week', 'month'])
  expect(isWithin(at(31, 23, 59))).toEqual(['today', 'week', 'month'])
  expect(isWithin(at(32))).toEqual([])
  expect(isWithin(at(25))).toEqual(['week', 'month'])
  expect(isWithin(at(24, 23, 59))).toEqual(['month'])
  expect(isWithin(at(0, 23, 59))).toEqual([])
  expect(isWithin(undefined)).toEqual(['today', 'week', 'month'])
  expect(matchTimeRange('all', at(-900))).toBe(true)
})
