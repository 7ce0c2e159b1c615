import { GroupApi } from '@/api/GroupApi'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'

/** Shows what I am called in a group from now on, everywhere on this device. */
export function applyMyGroupNicknameLocally(groupId: string, nickName: string | undefined, userId: string): void {
  useGroupStore().patchMyGroupNickName(groupId, nickName)
  const { getMapUser, storeUser } = useUserStore()
  if (getMapUser(userId)) storeUser(userId, { groupNickName: nickName })
}

/** Saves my own name in a group, or clears it when there is no text; a refusal changes nothing here. */
export async function saveMyGroupNickname(groupId: string, text: string): Promise<void> {
  const userId = useUserStore().user?.id
  if (!userId) return
  const nickName = text.trim()
  await (nickName ? GroupApi.updateMyNickname(groupId, nickName) : GroupApi.clearMyNickname(groupId))
  applyMyGroupNicknameLocally(groupId, nickName || undefined, userId)
  messageSuccess(hookTranslate(nickName ? 'contact.alias.group.saveSuccess' : 'contact.alias.group.clearSuccess'))
}
