import { now } from './now'

export const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** The time of a list row: "09:05" today, "3/7" this year, "24/3/7" before. */
export function formatDate(value?: number | string | Date | null): string {
  if (!value) return ''
  const date = new Date(value)
  if (Number.isNaN(date.getTime())) return ''
  const today = now.value
  if (date.toDateString() === today.toDateString())
    return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
  const day = `${date.getMonth() + 1}/${date.getDate()}`
  const year = date.getFullYear()
  return year === today.getFullYear() ? day : `${String(year).slice(2)}/${day}`
}
