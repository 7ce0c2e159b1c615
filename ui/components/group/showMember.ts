import { showUser } from '@/components/contact/showUser'
import { DictUtils } from '@/enum'
import type { Group, User } from '@/types'

/** Opens a member's card with the nickname and the rules of the group. */
export const showMember = ({ id: groupId, prohibitFriend }: Group, { id }: User): void =>
  showUser(id, true, { disableAddFriend: prohibitFriend === DictUtils.YES, groupId })
