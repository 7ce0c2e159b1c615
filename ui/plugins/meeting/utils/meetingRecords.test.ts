import { expect, test } from 'vitest'
import { formatDurationText, resolveRecordFileName, sortMeetingRecords } from './meetingRecords'

test.each([
  [3_725_000, '01:02:05'],
  [360_000_000, '100:00:00'],
  [65_999, '01:05'],
  [999, '00:00'],
  [0, ''],
  [-1, ''],
  [undefined, ''],
])('a recording of %s ms lasts "%s"', (duration, text) => {
  expect(formatDurationText(duration)).toBe(text)
})

test('recordings are sorted newest first by whichever time they have', () => {
  const records = [
    { recordId: 'unknown', userId: '1', createTime: 'soon' },
    { recordId: 'ended', userId: '1', endTime: Date.parse('2026-05-01') },
    { recordId: 'started', userId: '1', startTime: Date.parse('2026-05-03'), createTime: 1 },
    { recordId: 'written', userId: '1', createTime: '2026-05-02 10:00:00', endTime: 1 },
  ]
  expect(sortMeetingRecords(records).map(({ recordId }) => recordId)).toEqual([
    'started',
    'written',
    'ended',
    'unknown',
  ])
})

test.each([
  [{ filename: ' film.webm ', url: 'http://a/b.webm' }, 'film.webm'],
  [{ filename: ' ', url: 'http://a/b.webm' }, 'b.webm'],
  [{ url: 'http://a/' }, 'Weekly-2'],
])('a recording with %j is saved as %s', (record, name) => {
  expect(resolveRecordFileName({ recordId: '1', userId: '1', ...record }, ' Weekly', 2)).toBe(name)
})
