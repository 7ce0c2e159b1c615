import { ChatType } from '@/enum'
import { useUserStore } from '@/store/userStore'
import type { Chat, User, UserSelectItem } from '@/types'

export function createSelectItemFromUser(
  user: User,
  source: UserSelectItem['__source'],
  chatType: ChatType = ChatType.FRIEND,
): UserSelectItem {
  // Only what is at hand: a list of thousands must not ask the server for each of them.
  const cached = useUserStore().userMap.get(user.id)
  return {
    ...user,
    name: user.name ?? '',
    remark: user.remark || cached?.remark,
    // A member list has the names of that group; the cache may hold one from another.
    groupNickName: user.groupNickName || (source === 'group' ? undefined : cached?.groupNickName),
    chatType,
    __source: source,
  }
}

export const createSelectItemFromChat = ({ id, name, avatar, type }: Chat): UserSelectItem => ({
  id,
  name,
  avatar,
  mobile: '',
  email: '',
  deptId: '',
  sex: '',
  canAddFriend: '0',
  chatType: type === ChatType.GROUP ? ChatType.GROUP : ChatType.FRIEND,
  __source: 'chat',
})
