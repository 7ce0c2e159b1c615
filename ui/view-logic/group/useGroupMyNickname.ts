import { GroupApi } from '@/api/GroupApi'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'

/** What the user is called in a group. */
export function useGroupMyNickname() {
  const groupStore = useGroupStore()
  const userStore = useUserStore()

  /** Shows it from now on, everywhere on this device. */
  function applyMyGroupNicknameLocally(groupId: string, nickName: string | undefined, userId: string): void {
    groupStore.patchMyGroupNickName(groupId, nickName)
    if (userStore.getMapUser(userId)) userStore.storeUser(userId, { groupNickName: nickName })
  }

  return {
    /** Clears it when there is no text; a refusal changes nothing here. */
    async saveMyGroupNickname(groupId: string, text: string): Promise<void> {
      const userId = userStore.user?.id
      if (!userId) return
      const nickName = text.trim()
      await (nickName ? GroupApi.updateMyNickname(groupId, nickName) : GroupApi.clearMyNickname(groupId))
      applyMyGroupNicknameLocally(groupId, nickName || undefined, userId)
      messageSuccess(hookTranslate(nickName ? 'contact.alias.group.saveSuccess' : 'contact.alias.group.clearSuccess'))
    },
  }
}
