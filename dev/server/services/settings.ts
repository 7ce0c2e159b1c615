import type { Setting } from '../../../ui/types'
import { findPerson } from '../organisation'
import type { Practice } from '../practice'
import { on } from '../router'
import { Refusal } from '../texts'

export const settings = ({ organisation }: Practice) => [
  on('GET /tiq/server/setting/:userId', ({ params }) => findPerson(organisation, params.userId).setting),
  on('PUT /tiq/server/setting', ({ me, body }) => {
    const setting = body as Setting
    if (setting.userId !== me.user.id) throw new Refusal('FORBIDDEN')
    Object.assign(me.setting, setting)
    me.user.canAddFriend = setting.canAddFriend
    return true
  }),
]
