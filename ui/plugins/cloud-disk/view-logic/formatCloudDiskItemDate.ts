// In the customs of the user's system, whatever language the client speaks.
const time = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' })
const day = new Intl.DateTimeFormat(undefined, { year: 'numeric', month: '2-digit', day: '2-digit' })

/** When a file or folder was made: the hour today, else the day. */
export function formatCloudDiskItemDate(value: number | string | undefined, today = new Date()): string {
  const date = new Date(value || Number.NaN)
  if (Number.isNaN(date.getTime())) return ''
  return (date.toDateString() === today.toDateString() ? time : day).format(date)
}
