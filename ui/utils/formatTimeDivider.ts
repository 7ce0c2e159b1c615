const TIME = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const
const DAY = { month: '2-digit', day: '2-digit', ...TIME } as const
const FULL = { year: 'numeric', ...DAY } as const

// Cached: creating a formatter is far slower than using it, and a chat shows many times.
const formatters = new Map<string, Intl.DateTimeFormat>()
function format(date: Date, locale: string, options: typeof TIME | typeof DAY | typeof FULL): string {
  const key = `${locale} ${Object.keys(options).length}`
  let formatter = formatters.get(key)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, options)
    formatters.set(key, formatter)
  }
  return formatter.format(date)
}

/** Date and time, always in full. */
export function formatDateTime(value: number | string | undefined, locale: string): string {
  const date = new Date(value || Number.NaN)
  return Number.isNaN(date.getTime()) ? '' : format(date, locale, FULL)
}

/** The time above a group of messages: "09:05" today, "Yesterday 09:05", then with the date. */
export function formatTimeDivider(timestamp: number, locale: string, yesterday: string, now = new Date()): string {
  const date = new Date(timestamp)
  if (Number.isNaN(date.getTime())) return ''
  const startOfDay = (daysAgo: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo)
  if (date >= startOfDay(0)) return format(date, locale, TIME)
  if (date >= startOfDay(1)) return `${yesterday} ${format(date, locale, TIME)}`
  return format(date, locale, date.getFullYear() === now.getFullYear() ? DAY : FULL)
}
