import { afterEach, expect, test, vi } from 'vitest'
import { checkServerClock, serverTime, syncServerClock } from './serverClock'

afterEach(() => vi.useRealTimers())

test.each([-10, 10])('the server time is right while the clock is %i min ahead, and after it was set', (minutes) => {
  const start = Date.UTC(2026, 5, 1)
  vi.useFakeTimers({ now: start + minutes * 60_000 })
  syncServerClock(start)
  vi.advanceTimersByTime(60_000)
  expect(serverTime()).toBe(start + 60_000)
  vi.setSystemTime(start + 60_000)
  expect(serverTime()).toBe(start + 60_000)
})

test('the date of a response corrects a wrong clock, but not the exact time of an echo', () => {
  const start = Date.UTC(2026, 5, 1)
  vi.useFakeTimers({ now: start + 3_600_000 })
  checkServerClock(start)
  expect(serverTime()).toBe(start)
  syncServerClock(start + 700)
  checkServerClock(start - 5000)
  expect(serverTime()).toBe(start + 700)
})
