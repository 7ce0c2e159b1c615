import { GroupApi } from '@/api/GroupApi'
import { openUserPicker } from '@/components/picker/openUserPicker'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { applyDisplayPriority } from '@/store/services/displayName'
import { useUserStore } from '@/store/userStore'
import type { User, UserSelectItem } from '@/types'

const NAMED_MEMBERS = 9

/** All members see this name, so it uses people's own names, not the user's remarks. */
const nameGroup = (members: readonly UserSelectItem[]): string =>
  hookTranslate('group.quickGroup.autoName', {
    members: members
      .slice(0, NAMED_MEMBERS)
      .map(({ id, name, loginName }) => applyDisplayPriority({ id, name, loginName }, 'friend'))
      .join(', '),
  })

/** Creates a group of the user, `start` and the friends chosen in a picker. */
export function quickGroup(start: User): void {
  const others = start.id === useUserStore().user?.id ? [] : [start]
  openUserPicker({
    preset: 'friendsOnly',
    title: hookTranslate('group.quickGroup.title'),
    minUsers: 3,
    initialUsers: others,
    extraCandidates: others,
    confirmText: hookTranslate('group.quickGroup.actions.create'),
    async onConfirm(members) {
      try {
        await GroupApi.quickGroup({ name: nameGroup(members), userIds: members.map(({ id }) => id) })
      } catch (error) {
        messageError(hookTranslate('group.quickGroup.messages.createFailed'))
        throw error
      }
      messageSuccess(hookTranslate('group.quickGroup.messages.createSuccess'))
    },
  })
}
