export const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** The time of a list row: "09:05" today, "3/7" this year, "24/3/7" before. */
export function formatDate(value?: number | string | Date | null, now = new Date()): string {
  if (!value) return ''
  const date = new Date(value)
  if (Number.isNaN(date.getTime())) return ''
  if (date.toDateString() === now.toDateString()) return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
  const day = `${date.getMonth() + 1}/${date.getDate()}`
  const year = date.getFullYear()
  return year === now.getFullYear() ? day : `${String(year).slice(2)}/${day}`
}
