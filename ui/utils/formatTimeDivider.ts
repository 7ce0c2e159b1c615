import { formatLocalTime } from './formatLocalTime'
import { now } from './now'

const TIME = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const
const DAY = { month: '2-digit', day: '2-digit', ...TIME } as const
const FULL = { year: 'numeric', ...DAY } as const

/** Date and time, always in full. */
export function formatDateTime(value: number | string | undefined, locale: string): string {
  const date = new Date(value || Number.NaN)
  return Number.isNaN(date.getTime()) ? '' : formatLocalTime(date, locale, FULL)
}

/** The time above a group of messages: "09:05" today, "Yesterday 09:05", then with the date. */
export function formatTimeDivider(timestamp: number, locale: string, yesterday: string): string {
  const date = new Date(timestamp)
  if (Number.isNaN(date.getTime())) return ''
  const today = now.value
  const startOfDay = (daysAgo: number) => new Date(today.getFullYear(), today.getMonth(), today.getDate() - daysAgo)
  if (date >= startOfDay(0)) return formatLocalTime(date, locale, TIME)
  if (date >= startOfDay(1)) return `${yesterday} ${formatLocalTime(date, locale, TIME)}`
  return formatLocalTime(date, locale, date.getFullYear() === today.getFullYear() ? DAY : FULL)
}
