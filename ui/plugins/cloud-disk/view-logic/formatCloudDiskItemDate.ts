// In the format of the user's system, not of the client's language.
const time = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' })
const day = new Intl.DateTimeFormat(undefined, { year: 'numeric', month: '2-digit', day: '2-digit' })

/** The time for today's files and folders, else the date. */
export function formatCloudDiskItemDate(value: number | string | undefined, today = new Date()): string {
  const date = new Date(value || Number.NaN)
  if (Number.isNaN(date.getTime())) return ''
  return (date.toDateString() === today.toDateString() ? time : day).format(date)
}
