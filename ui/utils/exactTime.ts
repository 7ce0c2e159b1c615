import dayjs from 'dayjs'
import type { RecordedTime } from '@/types'

const FORMS = { month: 'YYYY-MM', day: 'YYYY-MM-DD', minute: 'YYYY-MM-DD HH:mm', second: 'YYYY-MM-DD HH:mm:ss' }
type Form = keyof typeof FORMS

/** A time as records name it, "2025-03-07 09:05:31" or the beginning of that; empty when it is none. */
export function exactTime(value: RecordedTime | undefined, upTo: Form = 'second'): string {
  const time = dayjs(value || Number.NaN)
  return time.isValid() ? time.format(FORMS[upTo]) : ''
}

/** The same for a table: a text that is no time stands there as it came. */
export const recordedTime = (value: RecordedTime | undefined, upTo?: Form): string =>
  exactTime(value, upTo) || String(value || '--')
