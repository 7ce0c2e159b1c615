import { ChatType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { User } from '@/types'
import { displayInFriendContext } from '@/utils/displayName'

/** Leads into the chat with somebody, ready to write. */
export async function openFriendChat(user: User): Promise<void> {
  const { id, avatar = '' } = user
  const name = displayInFriendContext(user)
  await useChatStore().openChat({ id, name, avatar, type: ChatType.FRIEND, unreadCount: 0 })
  useTextAreaStore().getMessageTextArea()?.focus()
}
