import { expect, it, vi } from 'vitest'
import { UploadApi } from './UploadApi'

it("treats a file as missing if the server doesn't respond", async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', (_address: string, { signal }: { signal: AbortSignal }) => {
    return new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  })
  const answer = UploadApi.isStored('http://x/1')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await answer).toBe(false)
  vi.useRealTimers()
})
