import type { Friend, FriendRequestLog } from '@/types'

/** The actions that end a friend request. */
const TERMINAL_ACTIONS = ['ACCEPT', 'REJECT', 'CANCEL']

export const isTerminalAction = (action: string): boolean => TERMINAL_ACTIONS.includes(action)

/** Identifies a pair of users, regardless of who sent the request. */
export const buildFriendPairKey = (one: string, other: string): string => [one, other].sort().join(':')

/** Identifies sender and receiver of a request. */
export const buildApplyArcKey = (userId: string, friendId: string): string => `${userId}|${friendId}`

export function buildPendingPairKeys(
  me: string | undefined,
  incoming: readonly Friend[],
  sent: readonly Friend[],
): Set<string> {
  const others = [...incoming.map(({ userId }) => userId), ...sent.map(({ friendId }) => friendId)].filter(Boolean)
  return new Set(me ? others.map((id) => buildFriendPairKey(me, id)) : [])
}

/** Pending requests are shown above the history: don't list them twice. */
export const shouldHideHistoryLog = (
  { action, resultCode, userId, friendId }: FriendRequestLog,
  pending: ReadonlySet<string>,
): boolean => action === 'APPLY' && resultCode === 'WAIT_CHECK' && pending.has(buildFriendPairKey(userId, friendId))

export const filterHistoryLogs = (
  logs: readonly FriendRequestLog[],
  pending: ReadonlySet<string>,
): FriendRequestLog[] => logs.filter((log) => !shouldHideHistoryLog(log, pending))

/** Parses a local time such as "2026-03-02 09:30:00"; returns 0 if it is invalid. */
export const parseCreateTime = (text: string | undefined): number => Date.parse(text?.replace(' ', 'T') ?? '') || 0

export const compareByCreateTimeAsc = (one: FriendRequestLog, other: FriendRequestLog): number =>
  parseCreateTime(one.createTime) - parseCreateTime(other.createTime)

const relationOf = ({ relationId }: FriendRequestLog): string => relationId?.trim() ?? ''

/** Drops the entries of a request that a later answer or withdrawal supersedes. */
export function collapseHubFriendRequestLogs(logs: readonly FriendRequestLog[]): FriendRequestLog[] {
  const ended = new Set(logs.filter(({ action }) => isTerminalAction(action)).map(relationOf))
  ended.delete('')

  // Some entries have no request id: match an end with the latest open request before it.
  const open = new Map<string, string[]>()
  const answered = new Set<string | undefined>()
  for (const { id, userId, friendId, action } of logs.toSorted(compareByCreateTimeAsc)) {
    const arc = buildApplyArcKey(userId, friendId)
    if (action === 'APPLY') open.set(arc, [...(open.get(arc) ?? []), id])
    else if (isTerminalAction(action)) answered.add(open.get(arc)?.pop())
  }
  return logs.filter((log) => log.action !== 'APPLY' || !(ended.has(relationOf(log)) || answered.has(log.id)))
}
