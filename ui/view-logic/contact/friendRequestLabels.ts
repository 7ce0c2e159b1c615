import type { FriendRequestLog } from '@/types'

type Translate = (key: string, values?: Record<string, unknown>) => string
type Id = string | number | null | undefined

const TEXTS = 'friend.requestLogs'
const REQUESTS = ['APPLY', 'APPLY_DIRECT']
const ANSWERS = ['ACCEPT', 'REJECT', 'CANCEL', 'REMOVE']
const TRIGGERS = ['REVERSE_APPLY', 'AUTO_CLEAR_ON_ACCEPT', 'DIRECT_ADD']

export const normalizeCompareId = (id: Id): string => String(id ?? '').trim()

const isSame = (one: Id, other: Id): boolean => normalizeCompareId(one) === normalizeCompareId(other)

/** The other one of the two whom an event is about; nobody when the user is neither of them. */
export function resolveFriendRequestLogPeerId({ userId, friendId }: FriendRequestLog, me: Id): string {
  if (!normalizeCompareId(me)) return ''
  if (isSame(userId, me)) return normalizeCompareId(friendId)
  return isSame(friendId, me) ? normalizeCompareId(userId) : ''
}

/** An event as the user has lived it, such as "APPLY_OUTGOING" or "ACCEPT_BY_PEER". */
function resolveViewerAction({ action, userId, friendId, operatorId }: FriendRequestLog, me: Id): string | undefined {
  if (!normalizeCompareId(me)) return undefined
  if (ANSWERS.includes(action)) return `${action}_BY_${isSame(operatorId, me) ? 'ME' : 'PEER'}`
  if (!REQUESTS.includes(action)) return undefined
  if (isSame(userId, me)) return `${action}_OUTGOING`
  return isSame(friendId, me) ? `${action}_INCOMING` : undefined
}

/** The sentences have the same names as the labels, written like "acceptByPeer". */
const toSentenceKey = (action: string): string =>
  action.toLowerCase().replace(/_(.)/g, (_, letter: string) => letter.toUpperCase())

/** What happened, whoever looks at it. */
export const getFriendRequestLogActionLabel = (action: string, t: Translate): string =>
  [...REQUESTS, ...ANSWERS].includes(action) ? t(`${TEXTS}.actions.${action}`) : action

export function getFriendRequestLogActionLabelForViewer(log: FriendRequestLog, me: Id, t: Translate): string {
  const viewed = resolveViewerAction(log, me)
  return viewed ? t(`${TEXTS}.actions.${viewed}`) : getFriendRequestLogActionLabel(log.action, t)
}

/** What happened between the user and the peer, as a sentence that names the peer. */
export function getFriendRequestLogHubSummary(log: FriendRequestLog, me: Id, peerName: string, t: Translate): string {
  const viewed = resolveViewerAction(log, me)
  const name = peerName.trim() || resolveFriendRequestLogPeerId(log, me)
  return viewed && name
    ? t(`${TEXTS}.hubSummary.${toSentenceKey(viewed)}`, { name })
    : getFriendRequestLogActionLabelForViewer(log, me, t)
}

/** Why something happened by itself; empty for what somebody did. */
export const getFriendRequestLogTriggerHint = (triggerType: string | undefined, t: Translate): string =>
  triggerType && TRIGGERS.includes(triggerType) ? t(`${TEXTS}.triggerType.${triggerType}`) : ''
