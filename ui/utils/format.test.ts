import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { exactTime, recordedTime } from './exactTime'
import { formatDate } from './formatDate'
import { formatFileSize } from './formatFileSize'
import { formatTimeDivider } from './formatTimeDivider'

test.each([
  [undefined, ''],
  [-1, ''],
  [Number.NaN, ''],
  [0, '0 B'],
  [1023, '1023 B'],
  [1152, '1.13 KB'],
  [1048571, '1024.00 KB'],
  [1048576, '1.00 MB'],
  [1024 ** 6, '1024.00 PB'],
])('%s bytes are %j', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text)
})

const at = (...parts: [number, number, number, number?, number?]): number => new Date(...parts).getTime()

beforeEach(() => {
  vi.useFakeTimers({ now: at(2025, 0, 1, 9, 30) })
})
afterEach(() => {
  vi.useRealTimers()
})

test.each([
  [at(2025, 0, 1, 9, 5), '09:05', '09:05', '09:05'],
  [at(2025, 0, 1, 0, 0), '00:00', '00:00', '00:00'],
  [at(2024, 11, 31, 23, 59), '24/12/31', 'Yesterday 23:59', 'Yesterday 23:59'],
  [at(2024, 11, 30, 8, 0), '24/12/30', '12/30/2024, 08:00', '2024/12/30 08:00'],
  [at(2025, 2, 5, 8, 0), '3/5', '08:00', '08:00'],
])('a time is short in lists and full between messages', (time, short, english, chinese) => {
  expect(formatDate(time)).toBe(short)
  expect(formatTimeDivider(time, 'en-US', 'Yesterday')).toBe(english)
  expect(formatTimeDivider(time, 'zh-CN', 'Yesterday')).toBe(chinese)
})

test('dates of this year are shown without the year', () => {
  vi.setSystemTime(at(2025, 5, 1))
  expect(formatDate('2025-03-05 08:00:00')).toBe('3/5')
  expect(formatTimeDivider(at(2025, 2, 5, 8, 0), 'en-US', '')).toBe('03/05, 08:00')
})

test.each([0, '', null, 'no date'])('%j is no time', (value) => {
  expect(formatDate(value)).toBe('')
})

test.each([
  [at(2025, 2, 7, 9, 5), '2025-03-07 09:05:00', '2025-03'],
  ['2025-03-07 21:05:31', '2025-03-07 21:05:31', '2025-03'],
  ['last week', 'last week', ''],
  [undefined, '--', ''],
  [0, '--', ''],
])('the record of %j names the time in full', (value, text, month) => {
  expect(recordedTime(value)).toBe(text)
  expect(exactTime(value, 'month')).toBe(month)
})
