import { ChatType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import type { Chat, UserSelectItem } from '@/types'
import { createSelectItemFromChat, createSelectItemFromUser } from '@/view-logic/picker/selectItems'

/** Where messages can be forwarded to. */
export type ForwardTarget = Pick<Chat, 'id' | 'name' | 'avatar' | 'type'>

/** Everybody who can be written to, each once: the chats in their order, then all other friends and groups. */
export function listForwardTargets(): UserSelectItem[] {
  const items = [
    ...useChatStore().chats.map(createSelectItemFromChat),
    ...useFriendStore().friendList.map((friend) => createSelectItemFromUser(friend, 'friend')),
    ...useGroupStore().groupList.map(({ id, name, avatar = '' }) =>
      createSelectItemFromChat({ id, name, avatar, type: ChatType.GROUP }),
    ),
  ]
  // Of two with one id the later one knows more, and stands where the first did.
  return [...new Map(items.filter(({ id }) => id).map((item) => [item.id, item])).values()]
}
