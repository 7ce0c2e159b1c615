/*
 * Serves the login log and the operation log as filtered pages. Both routes demand the same
 * permission, then give their list to one search. The search takes a callback for the account,
 * because the two kinds of entry keep it under different names.
 */
import { cutPage } from '../cutPage'
import { on } from '../router'
import { loginLogs, operLogs } from '../seed/logs'
import { dateText } from '../state/organisation'
import { demand } from './config'

type Log = (typeof loginLogs)[number] | (typeof operLogs)[number]

function search<Entry extends Log>(
  logs: Entry[],
  query: URLSearchParams,
  account: (entry: Entry) => string,
  name: string,
) {
  // Both "2026-03" and "202603" are months.
  const month = query.get('month')?.replace(/^(\d{4})(\d\d)$/, '$1-$2') ?? ''
  const status = query.get('status') ?? ''
  // A missing filter becomes an empty string, which excludes nothing. The text "0" is truthy, so
  // status=0 still filters.
  const found = logs.filter(
    (entry) =>
      dateText(new Date(entry.operTime ?? 0).getTime()).startsWith(month) &&
      account(entry).includes(query.get(name) ?? '') &&
      (!status || status === String(entry.status)),
  )
  // The total counts the matches before the page is cut.
  return { records: cutPage(found, query), total: found.length }
}

export const logs = () => [
  on('GET /tiq/sys/loginLog', ({ me, query }) => {
    demand(me, 'tiq:server:log')
    return search(loginLogs, query, ({ username }) => username, 'username')
  }),
  on('GET /tiq/sys/operLog', ({ me, query }) => {
    demand(me, 'tiq:server:log')
    return search(operLogs, query, ({ operUserId }) => operUserId, 'operUserId')
  }),
]
