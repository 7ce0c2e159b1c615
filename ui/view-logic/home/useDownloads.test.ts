/*
 * Checks when downloads enter and leave the list, how progress is computed and how the host
 * listener is detached. Fake timers drive both the throttled refresh and the delayed removal, so
 * no test really waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useDownloads } from './useDownloads'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/**
 * `useDownloads` registers a dispose handler and therefore runs inside an effect scope.
 */
function downloads() {
  const list = effectScope().run(useDownloads)
  if (!list) throw new Error('The scope is over.')
  return list
}

test('removes a finished download after three seconds, unless it was started again', () => {
  const { downloadList, activeDownloadsCount, addOrUpdateDownload } = downloads()
  const names = () => downloadList.value.map(({ fileName }) => fileName)
  addOrUpdateDownload('/1', 'again', 1, 1, 'complete')
  addOrUpdateDownload('/2', 'failed', 0, 3, 'error')
  addOrUpdateDownload('/3', 'running', 1, 3, 'progress')
  vi.advanceTimersByTime(2900)
  // Restarted 100 ms before its removal is due. The old timer then finds a newer item and leaves
  // it alone, while 'failed' is removed.
  addOrUpdateDownload('/1', 'again', 0, 3, 'start')
  expect(names()).toEqual(['again', 'failed', 'running'])
  expect(activeDownloadsCount.value).toBe(2)
  vi.advanceTimersByTime(3000)
  expect(names()).toEqual(['again', 'running'])
})

test('shows 0 % for a download of unknown size', () => {
  const { downloadList, addOrUpdateDownload } = downloads()
  addOrUpdateDownload('/1', 'known', 2, 3, 'progress')
  addOrUpdateDownload('/2', 'unknown', 0, 0, 'complete')
  // The second report falls into the throttle interval and shows up only with the trailing
  // refresh.
  vi.advanceTimersByTime(100)
  expect(downloadList.value.map(({ progress }) => progress)).toEqual([67, 0])
})

test('removes only its own listener', () => {
  const ipcBridge = { on: vi.fn(), removeListener: vi.fn(), removeAllListeners: vi.fn() }
  vi.stubGlobal('desktopBridge', { ipcBridge })
  const scope = effectScope()
  scope.run(useDownloads)
  scope.stop()
  expect(ipcBridge.removeListener.mock.calls).toEqual(ipcBridge.on.mock.calls)
  expect(ipcBridge.removeAllListeners).not.toHaveBeenCalled()
})
