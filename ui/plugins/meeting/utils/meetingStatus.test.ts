import { expect, test } from 'vitest'
import { formatMeetingPeriod, isMeetingEnded, mapMeetingStatus } from './meetingStatus'

const [past, future] = [1000, Date.now() + 60_000]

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

test('a period needs both ends', () => {
  expect(formatMeetingPeriod(0, future)).toBe('')
  expect(formatMeetingPeriod(past, future, 'en-US')).toMatch(/^\d\d\/\d\d\/1970, .+ ~ \d\d\/\d\d\/\d{4}, /)
})
