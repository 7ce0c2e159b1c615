import { computed, onScopeDispose, shallowRef } from 'vue'
import { useChatStore } from '@/store/chatStore'
import { notifyGroupAccessDenied, showGroupApiErrorMessage } from '@/store/services/groupAccess'
import { type GroupDetailBundle, loadGroupDetailBundle, loadGroupMutedUserIds } from '@/store/services/groupDetail'
import { useUserStore } from '@/store/userStore'
import type { Group, User } from '@/types'
import { createLatestGuard } from '@/utils/async'

interface GroupSession {
  group?: Group
  users: readonly User[]
  mutedUserIds: readonly string[]
  /** True for members, and always in friend chats. */
  isValidatedUser: boolean
}

const UNKNOWN: GroupSession = { users: [], mutedUserIds: [], isValidatedUser: true }

/** The group of the open chat: its members and the user's rights. */
export function useOpenGroup() {
  const chatStore = useChatStore()
  const userStore = useUserStore()
  const session = shallowRef(UNKNOWN)
  /** The last known state of groups that were opened before, shown until the server responds. */
  const visited = new Map<string, GroupSession>()
  const details = createLatestGuard()
  const mutes = createLatestGuard()

  /** Cancels the requests for the previous chat. */
  function changeGroup(groupId = ''): void {
    details.cancel()
    mutes.cancel()
    session.value = visited.get(groupId) ?? UNKNOWN
  }
  onScopeDispose(changeGroup)

  function show(groupId: string, next: GroupSession, denial: string | null): void {
    const wasMember = session.value.isValidatedUser
    session.value = next
    if (next.isValidatedUser) {
      visited.set(groupId, next)
      return
    }
    visited.delete(groupId)
    if (wasMember) notifyGroupAccessDenied(denial)
  }

  function applyBundle(groupId: string, bundle: GroupDetailBundle, isMutesCurrent: boolean): void {
    const { group, users, mutedUserIds, isMember, error } = bundle
    // After an error, keep the known values for what is missing.
    const before = error ? session.value : UNKNOWN
    const next = {
      group: group ?? before.group,
      users: users.length ? users : before.users,
      mutedUserIds: isMutesCurrent ? mutedUserIds : session.value.mutedUserIds,
      isValidatedUser: isMember,
    }
    show(groupId, next, bundle.accessDeniedMessage)
    if (group) void chatStore.updateChat(groupId, group.name, group.avatar ?? '', false, false)
    for (const { id, name, avatar, groupNickName } of users) userStore.storeUser(id, { name, avatar, groupNickName })
  }

  /** Returns the error if the group could not be loaded. */
  async function loadGroup(groupId: string): Promise<unknown> {
    const isCurrent = details.start()
    const isMutesCurrent = mutes.start()
    const bundle = await loadGroupDetailBundle(groupId, userStore.user?.id)
    if (!isCurrent()) return undefined
    applyBundle(groupId, bundle, isMutesCurrent())
    return bundle.error
  }

  async function refreshGroupPermissions(groupId: string): Promise<void> {
    const error = await loadGroup(groupId)
    if (!error) return
    console.error('Group not loaded again:', error)
    showGroupApiErrorMessage(error, 'chat.error.loadChatInfoFailed')
  }

  async function refreshGroupMutedUsers(groupId: string): Promise<void> {
    const isCurrent = mutes.start()
    const { mutedUserIds, accessDenied, accessDeniedMessage, error } = await loadGroupMutedUserIds(groupId)
    if (error) console.error('Muted members not loaded:', error)
    else if (isCurrent()) {
      const isValidatedUser = session.value.isValidatedUser && !accessDenied
      show(groupId, { ...session.value, mutedUserIds, isValidatedUser }, accessDeniedMessage)
    }
  }

  return {
    group: computed(() => session.value.group),
    users: computed(() => session.value.users),
    mutedUserIds: computed(() => session.value.mutedUserIds),
    isMaster: computed(() => !!session.value.group && session.value.group.master === userStore.user?.id),
    isValidatedUser: computed(() => session.value.isValidatedUser),
    changeGroup,
    loadGroup,
    refreshGroupPermissions,
    refreshGroupMutedUsers,
  }
}
