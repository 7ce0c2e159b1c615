import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { UploadApi } from '@/api/UploadApi'
import { useFileArrival } from './useFileArrival'

const arrive = vi.fn<() => void>()
const asked = (): number => vi.mocked(UploadApi.isStored).mock.calls.length

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(UploadApi, 'isStored').mockResolvedValue(false)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  arrive.mockClear()
})

it('polls for a file at growing intervals until it exists or the view unmounts', async () => {
  const address = ref('')
  const view = effectScope()
  view.run(() => useFileArrival(() => address.value, arrive))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(asked()).toBe(0)

  address.value = 'http://x/1'
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(asked()).toBeLessThan(70)
  vi.mocked(UploadApi.isStored).mockResolvedValue(true)
  await vi.advanceTimersByTimeAsync(120_000)
  expect(arrive).toHaveBeenCalledOnce()

  const before = asked()
  address.value = 'http://x/2'
  await vi.advanceTimersByTimeAsync(500)
  view.stop()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(asked()).toBe(before)
})
