/*
 * Runs the life of a friendship: asking, agreeing, rejecting, cancelling, removing and private
 * remarks. Pending requests sit in organisation.friendRequests and leave it once answered or
 * withdrawn, while organisation.friendLogs keeps a record of each step. A change therefore takes
 * the request out first, then updates the friends of both people where needed, writes the log and
 * finally notifies both sides.
 */
import type { Friend, FriendRequestLog } from '../../../ui/types'
import { cutPage } from '../cutPage'
import type { Practice } from '../practice'
import { on } from '../router'
import { befriend, dateText, findPerson, newId, type Organisation, type Person } from '../state/organisation'
import { Refusal } from '../texts'
import { seenBy } from './users'

/**
 * Newest entries come first. The fields of entry are spread last, so they override the defaults,
 * such as the action APPLY.
 */
const log = (organisation: Organisation, request: Friend, operatorId: string, entry: Partial<FriendRequestLog>) =>
  organisation.friendLogs.unshift({
    id: newId(),
    userId: request.userId,
    friendId: request.friendId,
    operatorId,
    relationId: request.id,
    message: request.message,
    action: 'APPLY',
    createTime: dateText(),
    ...entry,
  })

function pageOf(logs: FriendRequestLog[], query: URLSearchParams) {
  const action = query.get('action')
  const chosen = action ? logs.filter((entry) => entry.action === action) : logs
  // The total counts all entries that pass the filter, not just those on this page.
  return { records: cutPage(chosen, query), total: chosen.length }
}

/**
 * The keys are the codes that add can return. Each pair holds the Chinese text first and the
 * English one second, and the handler picks by index.
 */
const results = {
  SUCCESS: ['已添加为好友', 'You are friends now.'],
  ALREADY_FRIEND: ['对方已是你的好友', 'You are friends already.'],
  ALREADY_REQUEST: ['已发送过好友申请', 'You have asked already.'],
  NOT_ALLOW_FRIEND: ['对方不允许添加好友', 'This user takes no friend requests.'],
  GROUP_PROHIBIT_FRIEND: ['该群禁止互加好友', 'Members of this group may not add each other.'],
  WAIT_CHECK: ['好友申请已发送', 'Your request has been sent.'],
}

export const friends = ({ organisation, sockets }: Practice) => {
  /** Removes and returns the pending request of a user to another. */
  const take = (userId: string, friendId: string) => {
    // Direction matters: userId is the one who asked and friendId the one who was asked.
    const place = organisation.friendRequests.findIndex(
      (request) => request.userId === userId && request.friendId === friendId,
    )
    return place < 0 ? undefined : organisation.friendRequests.splice(place, 1)[0]
  }
  // For calls that make sense only while a request is pending. Answering the same request twice
  // fails here the second time.
  const takeKnown = (userId: string, friendId: string) => {
    const request = take(userId, friendId)
    if (!request) throw new Refusal('FRIEND_REQUEST_NOT_FOUND')
    return request
  }
  const tell = ({ userId, friendId }: Pick<Friend, 'userId' | 'friendId'>) =>
    sockets.push([userId, friendId], 'friend-request', {})

  // The checks run from the most final answer to the mildest, and nothing is changed until all
  // have passed. Outcomes are returned as codes, not thrown, so the client gets a message for
  // each.
  const add = (me: Person, { friendId, message = '', groupId }: Friend): keyof typeof results => {
    const other = findPerson(organisation, friendId)
    // Asking oneself is answered like asking an existing friend.
    if (me.friends.has(friendId) || other === me) return 'ALREADY_FRIEND'
    // The group counts only if the request names one, and an unknown group forbids nothing.
    if (groupId && organisation.teams.get(groupId)?.group.prohibitFriend === '1') return 'GROUP_PROHIBIT_FRIEND'
    if (other.setting.canAddFriend === '0') return 'NOT_ALLOW_FRIEND'
    if (organisation.friendRequests.some((request) => request.userId === me.user.id && request.friendId === friendId))
      return 'ALREADY_REQUEST'
    const request = { id: newId(), userId: me.user.id, friendId, message, state: '0', createTime: dateText() }
    // If the other person has already asked, the two requests meet: when B has asked A and A now
    // adds B, the request of B is removed and both become friends at once. It is taken only after
    // the checks, so a refused attempt leaves it pending.
    const reverse = take(friendId, me.user.id)
    if (reverse || other.setting.addFriendValidate === '0') {
      befriend(me, other)
      // An accepted counter-request is logged under its own id and asker. A direct add logs the
      // new request, which is never stored as pending.
      if (reverse) log(organisation, reverse, me.user.id, { action: 'ACCEPT', triggerType: 'REVERSE_APPLY' })
      else log(organisation, request, me.user.id, { action: 'APPLY_DIRECT', triggerType: 'DIRECT_ADD' })
      tell(request)
      return 'SUCCESS'
    }
    organisation.friendRequests.unshift(request)
    log(organisation, request, me.user.id, { resultCode: 'WAIT_CHECK' })
    tell(request)
    return 'WAIT_CHECK'
  }

  // An empty or missing text deletes the remark, which is how the DELETE call uses it. The notice
  // goes to the caller alone, as the other person is not told of remarks.
  const remark = (me: Person, targetId: string, text?: string) => {
    if (text) me.remarks.set(targetId, text)
    else me.remarks.delete(targetId)
    sockets.push([me.user.id], 'contact-remark-update', { contactType: 'friend', targetId, remark: text })
  }

  return [
    on('GET /tiq/server/friends', ({ me }) => [...me.friends].map((id) => seenBy(me, findPerson(organisation, id)))),
    on('GET /tiq/server/friends/validateList', ({ me }) =>
      organisation.friendRequests.filter((request) => request.friendId === me.user.id),
    ),
    on('GET /tiq/server/friends/sentList', ({ me }) =>
      organisation.friendRequests.filter((request) => request.userId === me.user.id),
    ),
    on('GET /tiq/server/friends/isFriend', ({ me, query }) => me.friends.has(query.get('friendId') ?? '')),

    on('POST /tiq/server/friends/add', ({ me, body, language }) => {
      const code = add(me, body as Friend)
      return { code, msg: results[code][language === 'en-US' ? 1 : 0] }
    }),
    on('POST /tiq/server/friends/agree', ({ me, body }) => {
      // The body is the bare id of the person who asked, so the caller stands second, as the one
      // who was asked.
      const request = takeKnown(String(body), me.user.id)
      befriend(me, findPerson(organisation, request.userId))
      log(organisation, request, me.user.id, { action: 'ACCEPT' })
      tell(request)
    }),
    on('POST /tiq/server/friends/reject', ({ me, body }) => {
      const request = takeKnown(String(body), me.user.id)
      log(organisation, request, me.user.id, { action: 'REJECT' })
      tell(request)
    }),
    on('POST /tiq/server/friends/cancel', ({ me, body }) => {
      // Here the caller is the one who asked, hence the swapped order compared with agree and
      // reject.
      const request = takeKnown(me.user.id, String(body))
      log(organisation, request, me.user.id, { action: 'CANCEL' })
      tell(request)
    }),
    on('DELETE /tiq/server/friends/remove', ({ me, body }) => {
      const other = findPerson(organisation, String(body))
      // Set.delete reports whether the id was present, so one call both tests and ends the
      // friendship on this side.
      if (!me.friends.delete(other.user.id)) throw new Refusal('NOT_FRIEND')
      other.friends.delete(me.user.id)
      // A removal has no request behind it, so this builds the fields that log and tell read, with
      // a new id.
      const relation = { id: newId(), userId: me.user.id, friendId: other.user.id }
      log(organisation, relation, me.user.id, { action: 'REMOVE' })
      tell(relation)
    }),

    on('GET /tiq/server/friends/requestLogs', ({ me, query }) => {
      const pair = [me.user.id, query.get('friendId')]
      // Matches both directions: with A and B as the pair, entries from A to B and from B to A
      // pass, while one from A to C does not.
      const between = ({ userId, friendId }: FriendRequestLog) => pair.includes(userId) && pair.includes(friendId)
      return pageOf(organisation.friendLogs.filter(between), query)
    }),
    on('GET /tiq/server/friends/requestLogs/mine', ({ me, query }) =>
      pageOf(
        organisation.friendLogs.filter(({ userId, friendId }) => [userId, friendId].includes(me.user.id)),
        query,
      ),
    ),

    on('PUT /tiq/server/friends/:id/remark', ({ me, params, body }) =>
      remark(me, params.id, (body as { remark: string }).remark),
    ),
    on('DELETE /tiq/server/friends/:id/remark', ({ me, params }) => remark(me, params.id)),
  ]
}
