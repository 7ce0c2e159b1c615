import dayjs from 'dayjs'
import { formatDateTime } from '@/utils/formatTimeDivider'
import { now } from '@/utils/now'
import { MEETING_STATUS, type MeetingEndType } from '../types'

export type MeetingViewStatus = 'upcoming' | 'ongoing' | 'ended'

const STATUS: Record<string, MeetingViewStatus> = {
  [MEETING_STATUS.WAITING]: 'upcoming',
  [MEETING_STATUS.ONGOING]: 'ongoing',
  [MEETING_STATUS.COMPLETE]: 'ended',
}

/** The status to display. An end status takes precedence over everything else. */
export function mapMeetingStatus(
  status?: string,
  startTime?: number,
  _endTime?: number,
  endStatus?: string,
): MeetingViewStatus {
  if (endStatus === '1' || endStatus === '2') return 'ended'
  return STATUS[status ?? ''] ?? (startTime && startTime > now.value.getTime() ? 'upcoming' : 'ongoing')
}

export const isMeetingEnded = (status?: string, endStatus?: string): boolean =>
  mapMeetingStatus(status, undefined, undefined, endStatus) === 'ended'

const END_TYPES: readonly string[] = ['0', '1', '2', '3', '4', '5'] satisfies MeetingEndType[]

/** The end reason if there is a text for it. */
export const resolveMeetingEndTypeKey = (endType?: string): MeetingEndType | undefined =>
  END_TYPES.includes(endType ?? '') ? (endType as MeetingEndType) : undefined

export function formatMeetingPeriod(startTime?: number, endTime?: number, locale = 'zh-CN'): string {
  return startTime && endTime ? `${formatDateTime(startTime, locale)} ~ ${formatDateTime(endTime, locale)}` : ''
}

/** The time filters of meeting lists. */
export const MEETING_TIMES = ['all', 'today', 'week', 'month'] as const
export type MeetingTime = (typeof MEETING_TIMES)[number]

const TIME_RANGES: Record<string, string> = { today: 'today', week: 'this_week', month: 'this_month' }
export const mapTimeRange = (filter: string): string => TIME_RANGES[filter] ?? 'all'

/** Whether a start time matches the filter, in local time. Weeks begin on Monday. */
export function matchTimeRange(filter: MeetingTime, timestamp?: number): boolean {
  if (!timestamp || filter === 'all') return true
  const today = dayjs(now.value).startOf('day')
  const start = { today, week: today.subtract((today.day() + 6) % 7, 'day'), month: today.startOf('month') }[filter]
  // Not in milliseconds: a day can have 25 hours.
  const end = start.add(1, filter === 'today' ? 'day' : filter)
  return timestamp >= start.valueOf() && timestamp < end.valueOf()
}
