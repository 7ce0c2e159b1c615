import { showUser } from '@/components/contact/showUser'
import { DictUtils } from '@/enum'
import type { Group, User } from '@/types'

/** Opens the card of a member, as the group knows them and allows. */
export const showMember = ({ id: groupId, prohibitFriend }: Group, { id }: User): void =>
  showUser(id, true, { disableAddFriend: prohibitFriend === DictUtils.YES, groupId })
