import { ChatType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import type { Chat, UserSelectItem } from '@/types'
import { createSelectItemFromChat, createSelectItemFromUser } from '@/view-logic/picker/selectItems'

export type ForwardTarget = Pick<Chat, 'id' | 'name' | 'avatar' | 'type'>

/** All possible targets without duplicates: the chats in the order of the list, then other friends and groups. */
export function listForwardTargets(): UserSelectItem[] {
  const items = [
    ...useChatStore().chats.map(createSelectItemFromChat),
    ...useFriendStore().friendList.map((friend) => createSelectItemFromUser(friend, 'friend')),
    ...useGroupStore().groupList.map(({ id, name, avatar = '' }) =>
      createSelectItemFromChat({ id, name, avatar, type: ChatType.GROUP }),
    ),
  ]
  // If an id occurs twice, use the later details at the earlier position.
  return [...new Map(items.filter(({ id }) => id).map((item) => [item.id, item])).values()]
}
