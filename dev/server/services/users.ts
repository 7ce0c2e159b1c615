/*
 * Shows, finds and updates users. What goes out about other people passes through seenBy, which
 * adds the viewer's own remark. Profile changes are pushed to everyone, while password changes
 * stay between the caller and the server.
 */
import type { User } from '../../../ui/types'
import type { Practice } from '../practice'
import { on } from '../router'
import { findPerson, type Person } from '../state/organisation'
import { Refusal } from '../texts'
import { checkPassword } from './session'

/** Returns a user as another user sees them. */
export const seenBy = (me: Person, { user }: Person): User => {
  // Whether someone must change their password is left out, because it concerns just that person.
  const { needChangePassword, ...shown } = user
  return { ...shown, remark: me.remarks.get(user.id) }
}

export const users = (practice: Practice) => {
  const { organisation, sockets } = practice
  return [
    on('GET /tiq/server/users/my', ({ me }) => ({
      ...me.user,
      needChangePassword: me.user.needChangePassword ?? false,
    })),

    on('GET /tiq/server/users/:id', ({ me, params }) => seenBy(me, findPerson(organisation, params.id))),

    on('GET /tiq/server/users/search', ({ me, query }) => {
      const text = query.get('mobile')?.trim().toLowerCase()
      // An empty text is part of each name, so without this line the search would return everyone.
      if (!text) return []
      return [...organisation.people.values()]
        .filter(({ user }) =>
          [user.name, user.loginName, user.mobile, user.email].some((part) => part?.toLowerCase().includes(text)),
        )
        .map((person) => seenBy(me, person))
    }),

    on('PUT /tiq/server/users/update', ({ me, body }) => {
      const { id, name, avatar, sex, mobile, email } = body as User
      if (id !== me.user.id || !name?.trim()) throw new Refusal('PARAM_INVALID')
      // The fields are named one by one, so a body can't change the login name.
      Object.assign(me.user, { name, avatar, sex, mobile, email })
      sockets.push(organisation.people.keys(), 'user-profile-update', { chatId: id, chatType: 'friend', name, avatar })
    }),

    on('PUT /tiq/server/users/updatePwd', ({ me, body }) => {
      const { oldPassword, newPassword } = body as { oldPassword: string; newPassword: string }
      if (oldPassword !== me.password) throw new Refusal('WRONG_PASSWORD')
      // This throws for a weak password, so it must run before the new one is set.
      checkPassword(practice, newPassword)
      me.password = newPassword
      // Login reports this flag, so it is cleared together with the change.
      me.user.needChangePassword = false
    }),
  ]
}
