/*
 * Reads and changes personal settings. People change just their own, and locked fields are
 * filtered out before changeSetting writes the rest.
 */
import type { Setting } from '../../../ui/types'
import type { Practice } from '../practice'
import { on } from '../router'
import { findPerson, type Person } from '../state/organisation'
import { Refusal } from '../texts'

export function changeSetting({ user, setting }: Person, change: Partial<Setting>) {
  Object.assign(setting, change)
  // Other people receive the user and not the setting, so the flag is copied there.
  user.canAddFriend = setting.canAddFriend
}

export const settings = ({ organisation }: Practice) => [
  on('GET /tiq/server/setting/:userId', ({ params }) => findPerson(organisation, params.userId).setting),
  on('PUT /tiq/server/setting', ({ me, body }) => {
    const wanted = body as Setting
    if (wanted.userId !== me.user.id) throw new Refusal('FORBIDDEN')
    // Locked settings keep their value without an error. Only an administrator changes the locks.
    const held: object = me.setting
    // If canAddFriendLocked is set, canAddFriend is dropped. The lock itself is dropped too,
    // because its name ends in "Locked".
    const isFree = (flag: string) => !flag.endsWith('Locked') && !(held as Record<string, unknown>)[`${flag}Locked`]
    changeSetting(me, Object.fromEntries(Object.entries(wanted).filter(([flag]) => isFree(flag))))
    return true
  }),
]
