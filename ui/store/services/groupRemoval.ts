import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'
import type { GroupUserUpdatePayload } from '@/types'
import { loadGroupMutedUserIds } from './groupDetail'

/** After the user left a group the server also sends a removal frame, up to this many milliseconds later: ignore it. */
const ECHO_MS = 5000
const leaving = new Set<string>()

/** Removes a group and its chat from the lists. */
function forget(groupId: string): void {
  const chatStore = useChatStore()
  chatStore.delChat(groupId).catch((error: unknown) => console.error('Chat of the left group not deleted:', error))
  void useGroupStore().forgetGroup(groupId)
}

/** Leaves or disbands a group with the given server call. Rejects without a change if the server refuses. */
export async function leaveGroup(groupId: string, leave: (groupId: string) => Promise<unknown>): Promise<void> {
  leaving.add(groupId)
  try {
    await leave(groupId)
  } finally {
    setTimeout(() => leaving.delete(groupId), ECHO_MS)
  }
  forget(groupId)
  if (useChatStore().openId === groupId) useChatStore().closeActiveChat()
}

/** Reloads the groups after a reconnect. Removes the chat of a missing group if the server denies access to it. */
export async function reloadGroupsAfterBreak(): Promise<void> {
  const groupStore = useGroupStore()
  const before = groupStore.groupList
  await groupStore.loadData()
  const ids = new Set(groupStore.groupList.map(({ id }) => id))
  for (const { id } of before) {
    if (ids.has(id) || !useChatStore().getChat(id)) continue
    const { accessDenied } = await loadGroupMutedUserIds(id)
    if (accessDenied) removeWithNotice(id)
  }
}

function removeWithNotice(groupId: string): void {
  forget(groupId)
  if (!leaving.has(groupId)) messageWarning(hookTranslate('group.info.messages.removedFromGroup'))
}

/** Removes the group if the user was removed from it; returns false for other updates. */
export function handleSelfRemovedFromGroup({ groupId, userId, type }: Partial<GroupUserUpdatePayload>): boolean {
  if (type !== 'delete' || !groupId || !userId || userId !== useUserStore().user?.id) return false
  removeWithNotice(groupId)
  return true
}
