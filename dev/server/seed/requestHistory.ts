/*
 * Builds a log of friend requests by cycling through fixed courses, colleagues and greetings, so
 * only ids and times differ between runs with the same arguments. Each action of a course becomes
 * one entry, and the entries of one request share a relationId.
 */
import type { FriendRequestLog } from '../../../ui/types'
import { dateText, newId } from '../state/organisation'

const HOUR_MS = 3_600_000

/** The possible courses of a friend request. The trigger belongs to the last event. */
const courses = [
  { actions: ['APPLY', 'ACCEPT', 'REMOVE'] },
  { actions: ['APPLY', 'REJECT'] },
  { actions: ['APPLY', 'CANCEL'] },
  { actions: ['APPLY_DIRECT', 'REMOVE'], triggerType: 'DIRECT_ADD' },
  { actions: ['APPLY', 'ACCEPT'], triggerType: 'REVERSE_APPLY' },
  { actions: ['APPLY', 'CANCEL'], triggerType: 'AUTO_CLEAR_ON_ACCEPT' },
]
const greetings = ['', '你好，我们在周会上见过', 'Hi, we share a desk on Tuesdays. Shall we connect here as well?']

/** Sixty friend requests between a user and colleagues, with every outcome, newest event first. */
export function requestHistory(me: string, colleagues: string[]): FriendRequestLog[] {
  // Sixty requests over six courses make ten rounds. The colleague asks in even rounds, the user
  // in odd ones: place 7 is round 1 with the second course, so the user applies and the colleague
  // rejects.
  const logs = Array.from({ length: 60 }, (_, place) => {
    const { actions, triggerType } = courses[place % courses.length] ?? { actions: [] }
    const round = Math.floor(place / courses.length)
    const pair = [me, colleagues[place % colleagues.length] ?? '']
    const [userId = '', friendId = ''] = round % 2 ? pair : pair.toReversed()
    const relationId = newId()
    return actions.map((action) => {
      // The receiver accepts or rejects. A removal comes from the sender in rounds 0 and 1 and
      // from the receiver in rounds 2 and 3, then the pattern repeats.
      const isByFriend = action === 'REMOVE' ? round % 4 > 1 : ['ACCEPT', 'REJECT'].includes(action)
      return {
        userId,
        friendId,
        relationId,
        action,
        operatorId: isByFriend ? friendId : userId,
        message: action === 'APPLY' ? greetings[place % greetings.length] : '',
        triggerType: ['APPLY', 'REMOVE'].includes(action) ? undefined : triggerType,
        resultCode: action === 'APPLY' ? 'WAIT_CHECK' : undefined,
      }
    })
  }).flat()
  // Times go back from 48 hours ago in steps of 7 hours, so the third entry is 62 hours old.
  return logs
    .toReversed()
    .map((log, place) => ({ ...log, id: newId(), createTime: dateText(Date.now() - (48 + 7 * place) * HOUR_MS) }))
}
