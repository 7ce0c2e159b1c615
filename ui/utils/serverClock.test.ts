import { afterEach, expect, test, vi } from 'vitest'
import { serverTime, syncServerClock } from './serverClock'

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
