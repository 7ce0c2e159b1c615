import type { FriendRequestLog } from '@/types'

type Translate = (key: string, values?: Record<string, unknown>) => string
type Id = string | number | null | undefined

const TEXTS = 'friend.requestLogs'
const REQUESTS = ['APPLY', 'APPLY_DIRECT']
const ANSWERS = ['ACCEPT', 'REJECT', 'CANCEL', 'REMOVE']
const TRIGGERS = ['REVERSE_APPLY', 'AUTO_CLEAR_ON_ACCEPT', 'DIRECT_ADD']

export const normalizeCompareId = (id: Id): string => String(id ?? '').trim()

const isSame = (one: Id, other: Id): boolean => normalizeCompareId(one) === normalizeCompareId(other)

/** The other person of a log entry. Empty if the user is neither of the two. */
export function resolveFriendRequestLogPeerId({ userId, friendId }: FriendRequestLog, me: Id): string {
  if (!normalizeCompareId(me)) return ''
  if (isSame(userId, me)) return normalizeCompareId(friendId)
  return isSame(friendId, me) ? normalizeCompareId(userId) : ''
}

/** The action from the user's point of view, such as "APPLY_OUTGOING" or "ACCEPT_BY_PEER". */
function resolveViewerAction({ action, userId, friendId, operatorId }: FriendRequestLog, me: Id): string | undefined {
  if (!normalizeCompareId(me)) return undefined
  if (ANSWERS.includes(action)) return `${action}_BY_${isSame(operatorId, me) ? 'ME' : 'PEER'}`
  if (!REQUESTS.includes(action)) return undefined
  if (isSame(userId, me)) return `${action}_OUTGOING`
  return isSame(friendId, me) ? `${action}_INCOMING` : undefined
}

/** "ACCEPT_BY_PEER" becomes "acceptByPeer". */
const toSentenceKey = (action: string): string =>
  action.toLowerCase().replace(/_(.)/g, (_, letter: string) => letter.toUpperCase())

/** The action as a label that is the same for both people. */
export const getFriendRequestLogActionLabel = (action: string, t: Translate): string =>
  [...REQUESTS, ...ANSWERS].includes(action) ? t(`${TEXTS}.actions.${action}`) : action

export function getFriendRequestLogActionLabelForViewer(log: FriendRequestLog, me: Id, t: Translate): string {
  const viewed = resolveViewerAction(log, me)
  return viewed ? t(`${TEXTS}.actions.${viewed}`) : getFriendRequestLogActionLabel(log.action, t)
}

/** A sentence about the log entry that names the other person. */
export function getFriendRequestLogHubSummary(log: FriendRequestLog, me: Id, peerName: string, t: Translate): string {
  const viewed = resolveViewerAction(log, me)
  const name = peerName.trim() || resolveFriendRequestLogPeerId(log, me)
  return viewed && name
    ? t(`${TEXTS}.hubSummary.${toSentenceKey(viewed)}`, { name })
    : getFriendRequestLogActionLabelForViewer(log, me, t)
}

/** Explains an automatic log entry. Empty for what a person did. */
export const getFriendRequestLogTriggerHint = (triggerType: string | undefined, t: Translate): string =>
  triggerType && TRIGGERS.includes(triggerType) ? t(`${TEXTS}.triggerType.${triggerType}`) : ''
