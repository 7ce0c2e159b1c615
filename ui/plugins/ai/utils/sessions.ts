import { hookTranslate } from '@/locales'
import { now } from '@/utils/now'
import { shortenText } from '@/utils/shortenText'
import { timeAgo } from '@/utils/timeAgo'
import type { AiSession } from '../types'

const TITLE_LENGTH = 18
const WEEK_MS = 7 * 24 * 3_600_000

const lastChange = ({ updateTime, createTime }: AiSession): number =>
  Date.parse(updateTime || createTime || '1970-01-01')

/** Newest first. Sessions with an unreadable time keep the server's order. */
export const sortSessions = (sessions: readonly AiSession[]): AiSession[] =>
  sessions.toSorted((one, other) => lastChange(other) - lastChange(one) || 0)

export const titleOf = (question: string): string => shortenText(question, TITLE_LENGTH)

/** How long ago a session was changed, or its date after a week. */
export function formatSessionTime(time: string | undefined): string {
  if (!time) return hookTranslate('common.time.justNow')
  const date = new Date(time)
  const elapsed = now.value.getTime() - date.getTime()
  if (Number.isNaN(elapsed)) return time
  if (elapsed >= WEEK_MS) return [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')
  const { key, count } = timeAgo(elapsed)
  return hookTranslate(key, { count })
}
