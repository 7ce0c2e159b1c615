import { BOX_CALLS, MailApi } from '../api/MailApi'
import type { Mail } from '../types'
import { snapshotOfMail } from '../utils/composeSnapshot'

interface Options {
  /** Ignores older mails. */
  since?: number
  /** The number of matching mails to skip. */
  skip?: number
}

/** Finds a mail with one of these snapshots among the newest of a box. */
export async function findMail(
  box: 'outbox' | 'drafts',
  snapshots: readonly string[],
  { since = 0, skip = 0 }: Options = {},
): Promise<Mail | undefined> {
  const subjects = new Set(snapshots.map((snapshot) => JSON.parse(snapshot).subject))
  const rows = (await BOX_CALLS[box].fetchPage())?.content ?? []
  let left = skip
  for (const { id, subject, sendTime = '' } of rows) {
    if (!subjects.has((subject ?? '').trim()) || Date.parse(sendTime) < since) continue
    const mail = await MailApi.getMailDetail(id)
    if (!mail || !snapshots.includes(snapshotOfMail(mail))) continue
    if (!left) return mail
    left -= 1
  }
  return undefined
}
