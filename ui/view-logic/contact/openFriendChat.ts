import { ChatType } from '@/enum'
import { displayInFriendContext } from '@/store/services/displayName'
import type { User } from '@/types'
import { openToWrite } from '@/view-logic/chat/openToWrite'

/** Opens the chat with a person and focuses the input. */
export const openFriendChat = (user: User): Promise<void> =>
  openToWrite({ id: user.id, name: displayInFriendContext(user), avatar: user.avatar ?? '', type: ChatType.FRIEND })
