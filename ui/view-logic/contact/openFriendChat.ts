import { ChatType } from '@/enum'
import { displayInFriendContext } from '@/store/services/displayName'
import type { User } from '@/types'
import { openToWrite } from '@/view-logic/chat/openToWrite'

/** Leads into the chat with somebody, ready to write. */
export const openFriendChat = (user: User): Promise<void> =>
  openToWrite({ id: user.id, name: displayInFriendContext(user), avatar: user.avatar ?? '', type: ChatType.FRIEND })
