/*
 * Manages groups and their membership, from creation to dissolution. A Team bundles the group's
 * public data with its members, muted users and nicknames, and handlers change it in place after
 * findTeam has looked it up for the caller. Calls reserved for the owner go through mustOwn first.
 * Nearly every change ends in changed, which pushes a notice to the members.
 */
import type { Group } from '../../../ui/types'
import type { Practice } from '../practice'
import { on } from '../router'
import { dateText, findPerson, findTeam, newId, type Person, type Team } from '../state/organisation'
import { Refusal } from '../texts'
import { seenBy } from './users'

type GroupForm = Omit<Group, 'id' | 'master' | 'myGroupNickName'>

/**
 * Picks the editable fields one by one, so an id or master in the body cannot slip into the stored
 * group.
 */
const formOf = (body: unknown): GroupForm => {
  const {
    name,
    avatar = '',
    openInvite,
    inviteCheck,
    prohibition,
    prohibitFriend,
    announcement = '',
  } = body as GroupForm
  if (!name?.trim()) throw new Refusal('PARAM_INVALID')
  return { name, avatar, openInvite, inviteCheck, prohibition, prohibitFriend, announcement }
}

/**
 * Returns a copy, because the nickname differs per viewer and must not end up in the shared group.
 */
const seenAs = (me: Person, { group, nicknames }: Team): Group => ({
  ...group,
  myGroupNickName: nicknames.get(me.user.id),
})

const mustOwn = (me: Person, { group }: Team) => {
  if (group.master !== me.user.id) throw new Refusal('FORBIDDEN')
}

export const groups = ({ organisation, sockets }: Practice) => {
  // Pass in also anyone who should hear of the change but is no longer among the members.
  const changed = ({ group, members }: Team, userId: string, type: string, also: string[] = []) =>
    sockets.push([...members, ...also], 'group-user-update', { groupId: group.id, userId, type })

  const create = (me: Person, form: GroupForm, members: string[]) => {
    const group = { ...form, id: newId(), master: me.user.id }
    // The Set adds the creator and drops duplicates, so the list of members may name the creator
    // too.
    const team: Team = { group, members: new Set([me.user.id, ...members]), muted: new Set(), nicknames: new Map() }
    // The results are not used. The lookups run before the team is stored, so that one that throws
    // leaves no group behind.
    for (const id of team.members) findPerson(organisation, id)
    organisation.teams.set(group.id, team)
    changed(team, me.user.id, 'add')
    return seenAs(me, team)
  }

  // Clears each trace of the member in the team. As the id is deleted before the notice goes out,
  // it is passed along separately, or that person would not be told.
  const remove = (me: Person, team: Team, ids: string[]) => {
    for (const id of ids) {
      team.members.delete(id)
      team.muted.delete(id)
      team.nicknames.delete(id)
      // A member who leaves receives no notice of a removal.
      changed(team, id, id === me.user.id ? 'exit' : 'delete', [id])
    }
  }

  // An empty or missing nickname deletes the stored one. All members are notified, since they see
  // it in the member list.
  const rename = (me: Person, groupId: string, nickName?: string) => {
    const team = findTeam(organisation, groupId, me.user.id)
    if (nickName) team.nicknames.set(me.user.id, nickName)
    else team.nicknames.delete(me.user.id)
    changed(team, me.user.id, 'update')
  }

  return [
    on('GET /tiq/server/groups', ({ me }) =>
      [...organisation.teams.values()].filter(({ members }) => members.has(me.user.id)).map((team) => seenAs(me, team)),
    ),
    on('GET /tiq/server/groups/:id', ({ me, params }) => seenAs(me, findTeam(organisation, params.id, me.user.id))),
    on('GET /tiq/server/groups/:id/users', ({ me, params }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      return [...team.members].map((id) => ({
        ...seenBy(me, findPerson(organisation, id)),
        groupNickName: team.nicknames.get(id),
      }))
    }),
    on('GET /tiq/server/groups/:id/muted-users', ({ me, params }) => [
      ...findTeam(organisation, params.id, me.user.id).muted,
    ]),

    on('POST /tiq/server/groups', ({ me, body }) => create(me, formOf(body), [])),
    on('POST /tiq/server/groups/quickGroup', ({ me, body }) => {
      const { name, userIds } = body as { name: string; userIds: string[] }
      // A quick group comes with a name only, so these switches fill what formOf leaves undefined:
      // members may invite others, who join without approval.
      const rules = { openInvite: '1', inviteCheck: '0', prohibition: '0', prohibitFriend: '0' } as const
      create(me, { ...formOf({ name }), ...rules }, userIds)
    }),

    on('PATCH /tiq/server/groups/name', ({ me, body }) => {
      const { id, name } = body as Group
      const team = findTeam(organisation, id, me.user.id)
      mustOwn(me, team)
      team.group.name = name
      changed(team, me.user.id, 'update')
    }),
    on('PATCH /tiq/server/groups/:id', ({ me, params, body }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      mustOwn(me, team)
      // Read before the assignment below, which overwrites it, to tell later whether the picture
      // changed.
      const { avatar } = team.group
      // Changes the existing object, so the body has to carry the whole form: a switch left out
      // becomes undefined, a missing announcement empty.
      Object.assign(team.group, formOf(body))
      changed(team, me.user.id, 'update')
      if (team.group.avatar && team.group.avatar !== avatar)
        sockets.push(team.members, 'group-avatar-update', {
          chatId: params.id,
          chatType: 'group',
          avatar: team.group.avatar,
        })
    }),

    on('POST /tiq/server/groups/:id/users', ({ me, params, body }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      const owner = team.group.master === me.user.id
      // The owner may add people at any time, other members only while openInvite is on.
      if (!owner && team.group.openInvite !== '1') throw new Refusal('FORBIDDEN')
      // People who already belong are dropped, so they cause neither a request nor a notice.
      const ids = (body as string[]).filter((id) => !team.members.has(id))
      for (const id of ids) findPerson(organisation, id)
      // With inviteCheck on, an invitation by a member only files requests for the owner. The
      // empty answer says that nobody has joined yet.
      if (!owner && team.group.inviteCheck === '1') {
        for (const userId of ids)
          organisation.invites.push({
            id: newId(),
            groupId: params.id,
            fromId: me.user.id,
            userId,
            createTime: dateText(),
          })
        sockets.push([me.user.id, team.group.master], 'group-request', {})
        return []
      }
      for (const id of ids) team.members.add(id)
      // A loop of its own, so that all newcomers are members before the first notice. With X and Y
      // added in a single loop, Y would miss the notice about X.
      for (const id of ids) changed(team, id, 'add')
      return ids
    }),
    on('DELETE /tiq/server/groups/:id/users', ({ me, params, body }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      mustOwn(me, team)
      // The owner's own id is filtered out, as the group would otherwise keep a master who is not
      // a member.
      remove(
        me,
        team,
        (body as string[]).filter((id) => id !== me.user.id),
      )
    }),
    on('PATCH /tiq/server/groups/:id/users/:userId/prohibition', ({ me, params, body }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      mustOwn(me, team)
      if ((body as Group).prohibition === '1') team.muted.add(params.userId)
      else team.muted.delete(params.userId)
      changed(team, params.userId, 'mute')
    }),
    on('POST /tiq/server/groups/:id/transference/:userId', ({ me, params }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      mustOwn(me, team)
      // Ownership can pass only to a member, which keeps the master among the members.
      if (!team.members.has(params.userId)) throw new Refusal('GROUP_MEMBER_NOT_FOUND')
      team.group.master = params.userId
      changed(team, params.userId, 'update')
    }),
    on('DELETE /tiq/server/groups/:id/exit', ({ me, params }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      // The owner has to hand over or dissolve the group instead of leaving it.
      if (team.group.master === me.user.id) throw new Refusal('FORBIDDEN')
      remove(me, team, [me.user.id])
    }),
    on('DELETE /tiq/server/groups/:id', ({ me, params }) => {
      const team = findTeam(organisation, params.id, me.user.id)
      mustOwn(me, team)
      organisation.teams.delete(params.id)
      // Pending requests go with the group, as nobody could answer them any more.
      organisation.invites = organisation.invites.filter(({ groupId }) => groupId !== params.id)
      // The ids are copied first because remove shrinks the set. Each notice reaches those still
      // left and the one just removed.
      remove(me, team, [...team.members])
    }),

    on('PUT /tiq/server/groups/:id/users/me/nickname', ({ me, params, body }) =>
      rename(me, params.id, (body as { nickName: string }).nickName),
    ),
    on('DELETE /tiq/server/groups/:id/users/me/nickname', ({ me, params }) => rename(me, params.id)),
  ]
}
