/*
 * Saves or clears the user's own nickname in a group. The server is called first, then the group
 * store and the cached user are brought in line. Errors aren't caught here, so the caller has to
 * handle them.
 */
import { GroupApi } from '@/api/GroupApi'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'

export function useGroupMyNickname() {
  const groupStore = useGroupStore()
  const userStore = useUserStore()

  /** Updates the stores of this device. */
  function applyMyGroupNicknameLocally(groupId: string, nickName: string | undefined, userId: string): void {
    groupStore.patchMyGroupNickName(groupId, nickName)
    // Only a user who is already cached is updated; no new entry is made for the nickname alone.
    if (userStore.getMapUser(userId)) userStore.storeUser(userId, { groupNickName: nickName })
  }

  return {
    /** Saves the nickname; an empty text clears it. The stores change only if the server accepts. */
    async saveMyGroupNickname(groupId: string, text: string): Promise<void> {
      const userId = userStore.user?.id
      if (!userId) return
      // ' Bob ' is saved as 'Bob', and a text of spaces only clears the nickname.
      const nickName = text.trim()
      await (nickName ? GroupApi.updateMyNickname(groupId, nickName) : GroupApi.clearMyNickname(groupId))
      applyMyGroupNicknameLocally(groupId, nickName || undefined, userId)
      messageSuccess(hookTranslate(nickName ? 'contact.alias.group.saveSuccess' : 'contact.alias.group.clearSuccess'))
    },
  }
}
