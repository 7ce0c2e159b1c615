import { GroupApi } from '@/api/GroupApi'
import { messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useGroupStore } from '@/store/groupStore'
import type { Flag, Group, GroupForm } from '@/types'

/** What the owner switches on and off. */
export const GROUP_SWITCHES = ['openInvite', 'inviteCheck', 'prohibition', 'prohibitFriend'] as const
export type GroupSwitches = Pick<GroupForm, (typeof GROUP_SWITCHES)[number]>

/** Whatever is no yes is a no. */
const toFlag = (value: unknown): Flag => (value === DictUtils.YES ? DictUtils.YES : DictUtils.NO)

export const switchesOf = (group: Partial<Group>): GroupSwitches => ({
  openInvite: toFlag(group.openInvite),
  inviteCheck: toFlag(group.inviteCheck),
  prohibition: toFlag(group.prohibition),
  prohibitFriend: toFlag(group.prohibitFriend),
})

/** What the server has accepted shows at once; the other members hear of it from the server. */
async function showChange({ id, name, avatar }: Pick<Group, 'id' | 'name' | 'avatar'>): Promise<void> {
  const groupStore = useGroupStore()
  void useChatStore().updateChat(id, name, avatar ?? '', false)
  await Promise.all([groupStore.loadData(), groupStore.refreshGroupData(id)])
}

/**
 * A save writes every setting. So the group is read again just before it: somebody else's newer name, switches, picture
 * or announcement must not go back.
 */
export async function saveGroupChanges(groupId: string, changes: Partial<GroupForm>): Promise<void> {
  const latest = await GroupApi.get(groupId)
  const { name, avatar, announcement } = latest
  const form = { name, avatar: avatar ?? '', ...switchesOf(latest), announcement: announcement ?? '', ...changes }
  await GroupApi.update({ id: groupId, ...form })
  await showChange({ id: groupId, ...form })
}

export async function renameGroup(group: Group, name: string): Promise<void> {
  await GroupApi.updateGroupName(group.id, name)
  await showChange({ ...group, name })
  messageSuccess(hookTranslate('group.editName.messages.success'))
}
