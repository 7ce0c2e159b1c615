import { GroupApi } from '@/api/GroupApi'
import { UserApi } from '@/api/UserApi'
import { messageWarning } from '@/constants/toasts'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { showGroupApiErrorMessage } from '@/store/services/groupAccess'
import type { Collect } from '@/types'
import { resolveCollectChatId, resolveCollectChatType } from '@/utils/collects'
import { openToWrite } from '@/view-logic/chat/openToWrite'
import { openFriendChat } from '@/view-logic/contact/openFriendChat'
import { openGroupChat } from '@/view-logic/group/openGroupChat'

const UNAVAILABLE = 'collect.messages.sourceChatUnavailable'

/** Opens the chat that a favourite was collected from, unless `isCurrent` returns false by then. */
export async function openCollectSourceChat(collect: Collect, isCurrent: () => boolean): Promise<void> {
  const id = resolveCollectChatId(collect)
  if (!id) return messageWarning(hookTranslate(UNAVAILABLE))
  const listed = useChatStore().getChat(id)
  if (listed) return openToWrite(listed)
  try {
    if (resolveCollectChatType(collect) === ChatType.GROUP) {
      const group = await GroupApi.get(id)
      if (isCurrent()) await openGroupChat(group)
    } else {
      const user = await UserApi.getUser(id)
      if (isCurrent()) await openFriendChat(user)
    }
  } catch (error) {
    console.error('Source chat not opened:', error)
    if (isCurrent()) showGroupApiErrorMessage(error, UNAVAILABLE)
  }
}
