/*
 * Builds the actions a group owner can take on a member and hands them to the context menu. Each
 * entry runs the same sequence: ask, call the API, report the outcome, refresh the group.
 */
import { GroupApi } from '@/api/GroupApi'
import { messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { hookTranslate } from '@/locales'
import { useGroupStore } from '@/store/groupStore'
import { showGroupApiErrorMessage } from '@/store/services/groupAccess'
import type { Group, User } from '@/types'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

const text = (name: string): string => hookTranslate(`group.contextMenu.${name}`)

/** Opens the owner's context menu for a group member. Other members have none. */
export function groupUserRightEvent(
  { id: userId }: User,
  { id: groupId, master }: Group,
  { isMaster, isMuted }: { isMaster: boolean; isMuted: boolean },
  event: MouseEvent,
): void {
  // `name` selects the texts: 'mute' uses `mute`, `muteConfirm` and `muteSuccess`. `change` is
  // passed as a function, so nothing is sent before the user has confirmed.
  const entry = (name: 'transfer' | 'remove' | 'mute' | 'unmute', change: () => Promise<unknown>) => ({
    label: text(name),
    async onClick(): Promise<void> {
      if (!(await askToConfirm({ title: text('title'), text: text(`${name}Confirm`) }))) return
      try {
        await change()
      } catch (error) {
        console.error('Member not changed:', error)
        showGroupApiErrorMessage(error, 'errors.api.default')
        // Leaves before the success message and the refresh, since the change was not made.
        return
      }
      messageSuccess(text(`${name}Success`))
      await useGroupStore().refreshGroupData(groupId)
    },
  })
  // Returns a function, not a running request, because `entry` calls it only after the
  // confirmation.
  const setMuted = (flag: '1' | '0') => () => GroupApi.updateMemberProhibition(groupId, userId, flag)

  const entries = [
    entry('transfer', () => GroupApi.transference(groupId, userId)),
    entry('remove', () => GroupApi.deleteUsers(groupId, [userId])),
  ]
  // The owner can't be muted. For others the current state decides which one of the two opposite
  // entries appears.
  if (userId !== master)
    entries.push(isMuted ? entry('unmute', setMuted(DictUtils.NO)) : entry('mute', setMuted(DictUtils.YES)))
  showContextMenu(event, isMaster ? entries : [])
}
