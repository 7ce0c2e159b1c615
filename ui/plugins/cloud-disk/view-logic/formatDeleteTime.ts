import { getCurrentLocale } from '@/locales'

/** Date and time in the format of the client's language. */
export function formatDeleteTime(value?: number | string): string {
  const date = new Date(value || Number.NaN)
  if (Number.isNaN(date.getTime())) return '--'
  const [day, time] = ['2-digit', '2-digit'] as const
  return date.toLocaleString(getCurrentLocale(), { year: 'numeric', month: day, day, hour: time, minute: time })
}
