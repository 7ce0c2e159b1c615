/*
 * Handles requests to bring users into groups where the owner must approve. The group's master may
 * agree or refuse, and the inviter may withdraw. Each of these takes the request out of
 * organisation.invites before acting, so it can be settled only once, and then notifies both of
 * them.
 */
import type { GroupInvite } from '../../../ui/types'
import type { Practice } from '../practice'
import { on } from '../router'
import type { Person } from '../state/organisation'
import { Refusal } from '../texts'

export const groupInvites = ({ organisation, sockets }: Practice) => {
  // The master is looked up at each use, so after a transfer of the group its pending requests
  // fall to the new owner.
  const reviewer = ({ groupId }: GroupInvite) => organisation.teams.get(groupId)?.group.master ?? ''

  /** Removes a request for the user who may answer or withdraw it. */
  const take = (id: string, me: Person, mayTake: (invite: GroupInvite) => string) => {
    // The callback mayTake names the one user entitled to this request: the reviewer for an
    // answer, the inviter for a withdrawal. Both checks come before the removal, so a refused call
    // leaves the request in place.
    const invite = organisation.invites.find((candidate) => candidate.id === id)
    if (!invite) throw new Refusal('NOT_FOUND')
    if (mayTake(invite) !== me.user.id) throw new Refusal('FORBIDDEN')
    organisation.invites = organisation.invites.filter((other) => other !== invite)
    return invite
  }
  const tell = (invite: GroupInvite) => sockets.push([reviewer(invite), invite.fromId], 'group-request', {})

  return [
    on('GET /tiq/server/groupInvites', ({ me, query }) =>
      organisation.invites.filter(
        (invite) => invite.groupId === query.get('groupId') && reviewer(invite) === me.user.id,
      ),
    ),
    on('GET /tiq/server/groupInvites/waitCheckList', ({ me }) => {
      // Groups without a pending request do not appear in the result at all, rather than with a
      // count of 0.
      const counts = new Map<string, number>()
      for (const invite of organisation.invites)
        if (reviewer(invite) === me.user.id) counts.set(invite.groupId, (counts.get(invite.groupId) ?? 0) + 1)
      return [...counts].map(([groupId, count]) => ({ groupId, count }))
    }),
    on('GET /tiq/server/groupInvites/sentList', ({ me }) =>
      organisation.invites.filter(({ fromId }) => fromId === me.user.id),
    ),
    on('POST /tiq/server/groupInvites/agree/:id', ({ me, params }) => {
      const invite = take(params.id, me, reviewer)
      const { groupId, userId } = invite
      const members = organisation.teams.get(groupId)?.members
      members?.add(userId)
      // Sent after the user was added, so the newcomer is among those notified.
      sockets.push(members ?? [], 'group-user-update', { groupId, userId, type: 'add' })
      tell(invite)
    }),
    on('POST /tiq/server/groupInvites/refuse/:id', ({ me, params }) => tell(take(params.id, me, reviewer))),
    on('DELETE /tiq/server/groupInvites/:id', ({ me, params }) => tell(take(params.id, me, ({ fromId }) => fromId))),
  ]
}
