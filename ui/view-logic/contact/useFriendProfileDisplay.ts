/*
 * Works out the names and the remark for a profile heading and saves an edited remark. The
 * displayed values all derive from shown, which joins the profile with its friend remark and any
 * group nickname, so they follow a change of person or group together.
 */
import { computed, type Ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useGroupStore } from '@/store/groupStore'
import {
  applyDisplayPriority,
  displayInFriendContext,
  displayInGroupContext,
  mergeLoadedUserFriendRemark,
} from '@/store/services/displayName'
import { saveFriendRemark } from '@/store/services/friendRemark'
import type { User } from '@/types'

/** The names in the heading of a profile, and its remark. With `groupId`, the group nickname comes first. */
export function useFriendProfileDisplay(profile: Ref<User | undefined>, groupId?: () => string | undefined) {
  const { t } = useI18n()
  const groupStore = useGroupStore()
  // A blank group id becomes an empty string and is treated like no group.
  const group = computed(() => groupId?.()?.trim())

  const shown = computed(() => {
    if (!profile.value) return undefined
    const user = mergeLoadedUserFriendRemark(profile.value)
    const groupNickName = groupStore.getMember(group.value, user.id)?.groupNickName?.trim()
    return groupNickName ? { ...user, groupNickName } : user
  })

  return {
    friendDisplayName: computed(() => (group.value ? displayInGroupContext : displayInFriendContext)(shown.value)),
    /** The person's own name, shown below a remark or nickname. */
    friendDisplaySubtitle: computed(() => {
      // The subtitle depends on what the heading may show instead of the name. Outside a group,
      // the name Ann with the remark "Sis" gives a subtitle with Ann; without a remark it is
      // empty.
      const otherName = group.value ? shown.value?.groupNickName : shown.value?.remark
      const name = applyDisplayPriority({ name: shown.value?.name }, 'friend')
      return name && otherName?.trim() ? `${t('friend.userInfo.name')}：${name}` : ''
    }),
    friendRemark: computed(() => shown.value?.remark),
    async handleSaveRemark(text: string): Promise<void> {
      // The id is kept from before the save, because the profile may show another person by the
      // time it ends, and that person must not receive this remark.
      const id = profile.value?.id
      if (!id) return
      await saveFriendRemark(id, text)
      if (profile.value?.id === id) profile.value = { ...profile.value, remark: text.trim() || undefined }
    },
  }
}
