import { GroupApi } from '@/api/GroupApi'
import { openUserPicker } from '@/components/picker/openUserPicker'
import { messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useGroupStore } from '@/store/groupStore'
import { showGroupApiErrorMessage } from '@/store/services/groupAccess'
import type { Group, UserSelectItem } from '@/types'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

/** Returns a picker's `onConfirm`. It shows a failure and rejects, so the picker stays open. */
const change =
  (groupId: string, run: (userIds: string[]) => Promise<void>, failedKey: string) =>
  async (chosen: UserSelectItem[]): Promise<void> => {
    try {
      await run(chosen.map(({ id }) => id))
    } catch (error) {
      showGroupApiErrorMessage(error, failedKey)
      throw error
    }
    await useGroupStore().refreshGroupData(groupId)
  }

/** Lets the user add friends to the open group. */
export function showAddGroupUser({ id }: Group): void {
  const members = new Set(useGroupStore().currentGroupUsers.map((member) => member.id))
  async function add(userIds: string[]): Promise<void> {
    const added = await GroupApi.addUsers(id, userIds)
    if (!added?.length) messageWarning(hookTranslate('group.addUser.messages.waitReview'))
  }
  openUserPicker({
    preset: 'friendsOnly',
    title: hookTranslate('group.addUser.title'),
    chooseCurrentUser: false,
    filterCandidate: (user) => !members.has(user.id),
    onConfirm: change(id, add, 'group.addUser.messages.addFailed'),
  })
}

/** Lets the owner remove members of a group. */
export function showDeleteGroupUser({ id, master }: Group): void {
  async function remove(userIds: string[]): Promise<void> {
    await GroupApi.deleteUsers(id, userIds)
    messageSuccess(hookTranslate('group.deleteUser.messages.deleteSuccess'))
  }
  openUserPicker({
    preset: 'groupMembers',
    bisId: id,
    title: hookTranslate('group.deleteUser.title'),
    chooseCurrentUser: false,
    filterCandidate: (user) => user.id !== master,
    confirmText: hookTranslate('group.deleteUser.actions.delete'),
    confirmType: 'danger',
    async onConfirm(chosen) {
      const question = {
        title: hookTranslate('group.deleteUser.confirm.title'),
        text: hookTranslate('group.deleteUser.confirm.message'),
      }
      if (!(await askToConfirm(question))) throw new Error('The user would rather not remove them.')
      await change(id, remove, 'group.deleteUser.messages.deleteFailed')(chosen)
    },
  })
}
