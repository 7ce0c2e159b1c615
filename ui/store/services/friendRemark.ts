import { FriendApi } from '@/api/FriendApi'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'
import { displayInFriendContext } from './displayName'

/** Updates the remark in all stores; null clears it. */
export function applyRemarkLocally(friendId: string, remark: string | null): void {
  const newRemark = remark?.trim() || undefined
  const { userMap, storeUser } = useUserStore()
  const friendStore = useFriendStore()
  friendStore.updateFriend(friendId, { remark: newRemark })
  const friend = friendStore.getFriend(friendId)
  const known = friend ?? userMap.get(friendId)
  if (known) storeUser(friendId, { name: known.name, avatar: known.avatar, remark: newRemark })
  useGroupStore().patchMemberRemark(friendId, newRemark)

  // Don't rename the chat to the id of an unknown user.
  const chatStore = useChatStore()
  const chat = chatStore.getChat(friendId)
  if (!chat || !(known || newRemark)) return
  const name = displayInFriendContext({ id: friendId, name: known?.name ?? friendId, remark: newRemark })
  chatStore
    .updateChat(friendId, name, known?.avatar || chat.avatar, false, false)
    .catch((error: unknown) => console.error('Chat not renamed:', error))
}

export const handleContactRemarkWs = applyRemarkLocally

/** Saves a remark, or clears it if the text is empty. Rejects without a change if the server refuses. */
export async function saveFriendRemark(friendId: string, text: string): Promise<void> {
  const remark = text.trim()
  try {
    await (remark ? FriendApi.setRemark(friendId, remark) : FriendApi.clearRemark(friendId))
  } catch (error) {
    console.error('Remark not saved:', error)
    throw error
  }
  applyRemarkLocally(friendId, remark || null)
  messageSuccess(hookTranslate(remark ? 'contact.alias.friend.saveSuccess' : 'contact.alias.friend.clearSuccess'))
}

export const useFriendRemark = () => ({ saveFriendRemark, handleContactRemarkWs })
