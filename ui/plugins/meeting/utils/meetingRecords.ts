import { getFileName } from '@/utils/fileTypes'
import { twoDigits } from '@/utils/formatDate'
import type { MeetingRecord } from '../types'

/** The time of a recording, or 0 if it is unknown. */
export function resolveRecordTimestamp({ startTime, createTime, endTime }: MeetingRecord): number {
  const time = startTime ?? createTime ?? endTime ?? 0
  return typeof time === 'number' ? time : Date.parse(time) || 0
}

/** Newest first. */
export const sortMeetingRecords = (records: readonly MeetingRecord[]): MeetingRecord[] =>
  records.toSorted((one, other) => resolveRecordTimestamp(other) - resolveRecordTimestamp(one))

/** "05:07", or "01:05:07" from one hour on. */
export function formatDurationText(milliseconds?: number): string {
  if (!milliseconds || !Number.isFinite(milliseconds) || milliseconds < 0) return ''
  const seconds = Math.floor(milliseconds / 1000)
  const hours = Math.floor(seconds / 3600)
  const parts = [Math.floor(seconds / 60) % 60, seconds % 60]
  return (hours ? [hours, ...parts] : parts).map(twoDigits).join(':')
}

/** The file name for saving a recording. `place` is its number in the list. */
export const resolveRecordFileName = ({ filename, url }: MeetingRecord, meetingName: string, place: number): string =>
  filename?.trim() || getFileName(url) || `${meetingName.trim() || 'record'}-${place}`
