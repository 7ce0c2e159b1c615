import type { FriendRequest, FriendRequestLog } from '@/types'

/** What ends a request; a friendship made without one, or ended, belongs to none. */
const TERMINAL_ACTIONS = ['ACCEPT', 'REJECT', 'CANCEL']

export const isTerminalAction = (action: string): boolean => TERMINAL_ACTIONS.includes(action)

/** Two people, whoever asks whom. */
export const buildFriendPairKey = (one: string, other: string): string => [one, other].sort().join(':')

/** Who asks whom. */
export const buildApplyArcKey = (userId: string, friendId: string): string => `${userId}|${friendId}`

export function buildPendingPairKeys(
  me: string | undefined,
  incoming: readonly FriendRequest[],
  sent: readonly FriendRequest[],
): Set<string> {
  const others = [...incoming.map(({ userId }) => userId), ...sent.map(({ friendId }) => friendId)].filter(Boolean)
  return new Set(me ? others.map((id) => buildFriendPairKey(me, id)) : [])
}

/** A request that still waits stands above the history already. */
export const shouldHideHistoryLog = (
  { action, resultCode, userId, friendId }: FriendRequestLog,
  pending: ReadonlySet<string>,
): boolean => action === 'APPLY' && resultCode === 'WAIT_CHECK' && pending.has(buildFriendPairKey(userId, friendId))

export const filterHistoryLogs = (
  logs: readonly FriendRequestLog[],
  pending: ReadonlySet<string>,
): FriendRequestLog[] => logs.filter((log) => !shouldHideHistoryLog(log, pending))

/** Milliseconds of a local time like "2026-03-02 09:30:00"; 0 for one that can't be read. */
export const parseCreateTime = (text: string | undefined): number => Date.parse(text?.replace(' ', 'T') ?? '') || 0

export const compareByCreateTimeAsc = (one: FriendRequestLog, other: FriendRequestLog): number =>
  parseCreateTime(one.createTime) - parseCreateTime(other.createTime)

const relationOf = ({ relationId }: FriendRequestLog): string => relationId?.trim() ?? ''

/** Of a request that was answered or withdrawn, only its end is told. */
export function collapseHubFriendRequestLogs(logs: readonly FriendRequestLog[]): FriendRequestLog[] {
  const ended = new Set(logs.filter(({ action }) => isTerminalAction(action)).map(relationOf))
  ended.delete('')

  // Not every event names its request: then an end belongs to the latest one before it that is still open.
  const open = new Map<string, string[]>()
  const answered = new Set<string | undefined>()
  for (const { id, userId, friendId, action } of logs.toSorted(compareByCreateTimeAsc)) {
    const arc = buildApplyArcKey(userId, friendId)
    if (action === 'APPLY') open.set(arc, [...(open.get(arc) ?? []), id])
    else if (isTerminalAction(action)) answered.add(open.get(arc)?.pop())
  }
  return logs.filter((log) => log.action !== 'APPLY' || !(ended.has(relationOf(log)) || answered.has(log.id)))
}
