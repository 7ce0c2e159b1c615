import { formatLocalTime } from '@/utils/formatLocalTime'
import { now } from '@/utils/now'

const TIME = { hour: '2-digit', minute: '2-digit' } as const
const DAY = { year: 'numeric', month: '2-digit', day: '2-digit' } as const

/** The time for today's files and folders, else the date; in the format of the user's system, not of the client's language. */
export function formatCloudDiskItemDate(value: number | string | undefined): string {
  const date = new Date(value || Number.NaN)
  if (Number.isNaN(date.getTime())) return ''
  return formatLocalTime(date, undefined, date.toDateString() === now.value.toDateString() ? TIME : DAY)
}
