const MINUTE_MS = 60_000

/** Translation key and count for an elapsed time in milliseconds. */
export function timeAgo(elapsed: number): { key: string; count: number } {
  const minutes = Math.floor(elapsed / MINUTE_MS)
  const hours = Math.floor(minutes / 60)
  if (minutes < 1) return { key: 'common.time.justNow', count: 0 }
  if (minutes < 60) return { key: 'common.time.minutesAgo', count: minutes }
  if (hours < 24) return { key: 'common.time.hoursAgo', count: hours }
  return { key: 'common.time.daysAgo', count: Math.floor(hours / 24) }
}
