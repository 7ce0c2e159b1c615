import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { messageWarning } from '@/constants/toasts'
import { downloadManager, resolveDownloadFileName } from './DownloadManager'

vi.mock('@/constants/toasts', () => ({ messageWarning: vi.fn() }))

const URL = 'http://server/files/1'

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 })
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.mocked(messageWarning).mockClear()
})
afterEach(() => {
  downloadManager.clearAll()
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})

it('refuses a second download of a file while the first one runs', () => {
  expect(downloadManager.startDownload(URL, 'x.pdf')).toBe(true)
  expect(downloadManager.startDownload(URL, ' x.pdf ')).toBe(false)
  expect(messageWarning).toHaveBeenCalledOnce()

  downloadManager.cancelDownload(URL, 'x.pdf')
  expect(downloadManager.startDownload(URL, 'x.pdf')).toBe(true)
})

it('finishes all downloads of one URL and no others', () => {
  for (const name of ['x.pdf', 'A/x.pdf']) downloadManager.startDownload(URL, name)
  downloadManager.startDownload(`${URL}1`, 'x.pdf')
  downloadManager.finishDownload(URL)
  expect(downloadManager.getDownloadingFiles()).toEqual([`${URL}1_x.pdf`])
})

it('forgets a download after 30 seconds without a report', () => {
  downloadManager.startDownload('http://server/', '')
  vi.advanceTimersByTime(29_999)
  expect(downloadManager.getDownloadingCount()).toBe(1)
  vi.advanceTimersByTime(1)
  expect(downloadManager.getDownloadingCount()).toBe(0)
})

it.each([
  [URL, ' a b.pdf ', 'a b.pdf'],
  ['http://server/%E6%8A%A5%E5%91%8A.pdf?v=1#top', '', '报告.pdf'],
  ['http://server/', '', 'download-1000'],
  ['http://server/%zz', '', 'download-1000'],
  ['', '', 'download-1000'],
])('names the download of "%s" and "%s" %s', (url, given, name) => {
  expect(resolveDownloadFileName(url, given)).toBe(name)
})
