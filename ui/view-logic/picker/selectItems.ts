import { ChatType } from '@/enum'
import { useUserStore } from '@/store/userStore'
import type { Chat, User, UserSelectItem } from '@/types'

export function createSelectItemFromUser(
  user: User,
  source: UserSelectItem['__source'],
  chatType: ChatType = ChatType.FRIEND,
): UserSelectItem {
  // Read the cache directly: `getMapUser` would request every missing profile.
  const cached = useUserStore().userMap.get(user.id)
  return {
    ...user,
    name: user.name ?? '',
    remark: user.remark || cached?.remark,
    // The cached nickname may belong to another group.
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
