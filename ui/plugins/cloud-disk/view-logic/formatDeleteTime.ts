import { getCurrentLocale } from '@/locales'
import { formatLocalTime } from '@/utils/formatLocalTime'

const FULL = { year: 'numeric', month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' } as const

/** Date and time in the format of the client's language. */
export function formatDeleteTime(value?: number | string): string {
  const date = new Date(value || Number.NaN)
  return Number.isNaN(date.getTime()) ? '--' : formatLocalTime(date, getCurrentLocale(), FULL)
}
