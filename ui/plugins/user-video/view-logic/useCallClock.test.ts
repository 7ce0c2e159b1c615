import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { messageWarning } from '@/constants/toasts'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useCallClock } from './useCallClock'

vi.mock('@/constants/toasts')
beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test.each([
  { after: 61, reads: '01:01' },
  { after: 61, corrected: '2020-01-01', reads: '01:01' },
  { after: 6000, reads: '100:00' },
  { after: 6000, testMode: true, reads: '02:00', ends: 1 },
])('after $after s the clock reads $reads', async ({ after, corrected, testMode = false, reads, ends = 0 }) => {
  useSysConfigStore().sysConfig = { testMode, testModeVideoDurationLimit: 2 }
  const scope = effectScope()
  const end = vi.fn(() => scope.stop())
  const clock = scope.run(() => useCallClock(end))
  clock?.startCallTimer()
  if (corrected) vi.setSystemTime(corrected)
  await vi.advanceTimersByTimeAsync(after * 1000)
  expect([clock?.formattedTime.value, end.mock.calls.length]).toEqual([reads, ends])
  expect(messageWarning).toHaveBeenCalledTimes(ends)
  scope.stop()
})
