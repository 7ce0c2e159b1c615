import { defineStore } from 'pinia'
import { computed, ref, shallowReactive, shallowRef, watch } from 'vue'
import { GroupApi } from '@/api/GroupApi'
import { GroupInviteApi } from '@/api/GroupInviteApi'
import type { Group, GroupInvite, GroupUserUpdatePayload, User } from '@/types'
import { coalesce, createLatestGuard, type RetryOptions, reloadUntilChanged } from '@/utils/async'
import { lineageOf } from './chat/chatList'
import { useChatStore } from './chatStore'
import { notifyGroupAccessDenied, showGroupApiErrorMessage } from './services/groupAccess'
import { type GroupDetailBundle, loadGroupDetailBundle, loadGroupMutedUserIds } from './services/groupDetail'
import { useUserStore } from './userStore'

const trimmed = (text: string | null | undefined): string | undefined => text?.trim() || undefined

const buildWaitCheckMapKey = (counts: ReadonlyMap<string, number>): string =>
  [...counts]
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([groupId, count]) => `${groupId}:${count}`)
    .join('\n')

/** The user's groups, their join requests, and the details of the open group. */
export const useGroupStore = defineStore('group_store', () => {
  const groupList = shallowRef<Group[]>([])
  /** The latest load of the list has failed. */
  const hasFailed = ref(false)
  const waitCheckMap = shallowRef<ReadonlyMap<string, number>>(new Map())
  const sentInviteList = shallowRef<GroupInvite[]>([])

  const currentGroup = shallowRef<Partial<Group>>({})
  const currentGroupUsers = shallowRef<User[]>([])
  const currentGroupMutedUserIds = shallowRef<string[]>([])
  const currentGroupAccessDenied = ref(false)
  const isMaster = ref(false)
  /** My new nickname by group, until the member list has it too. Undefined means cleared. */
  const myGroupNickNameOverride = shallowReactive(new Map<string, string | undefined>())

  const currentMembers = computed(() => new Map(currentGroupUsers.value.map((member) => [member.id, member])))

  /** The group that the details belong to. */
  let openId = ''
  const listGuard = createLatestGuard()
  const waitCheckGuard = createLatestGuard()
  const sentGuard = createLatestGuard()
  const detailGuard = createLatestGuard()
  const mutedGuard = createLatestGuard()

  async function loadData(): Promise<void> {
    const isCurrent = listGuard.start()
    try {
      const groups = await GroupApi.list()
      if (!isCurrent()) return
      groupList.value = groups ?? []
      hasFailed.value = false
    } catch (error) {
      console.error('Groups not loaded:', error)
      if (isCurrent()) hasFailed.value = true
      return
    }
    await loadWaitCheckList()
  }

  async function loadWaitCheckList(): Promise<void> {
    const isCurrent = waitCheckGuard.start()
    let counts = new Map<string, number>()
    try {
      counts = new Map(((await GroupInviteApi.waitCheckList()) ?? []).map(({ groupId, count }) => [groupId, count]))
    } catch (error) {
      console.error('Waiting join requests not loaded:', error)
    }
    if (isCurrent()) waitCheckMap.value = counts
  }

  async function loadSentList(): Promise<void> {
    const isCurrent = sentGuard.start()
    try {
      const list = await GroupInviteApi.sentList()
      if (isCurrent()) sentInviteList.value = list ?? []
    } catch (error) {
      console.error('Sent join requests not loaded:', error)
    }
  }

  function clearDetail(denied: boolean): void {
    currentGroup.value = {}
    currentGroupUsers.value = []
    currentGroupMutedUserIds.value = []
    isMaster.value = false
    currentGroupAccessDenied.value = denied
  }

  async function loadGroupData(groupId: string, { notify = true } = {}): Promise<GroupDetailBundle> {
    if (groupId !== openId) {
      openId = groupId
      clearDetail(false)
    }
    const isCurrent = detailGuard.start()
    const isMutedCurrent = mutedGuard.start()
    const me = useUserStore().user?.id
    const bundle = await loadGroupDetailBundle(groupId, me)
    if (groupId !== openId || !isCurrent()) return bundle

    if (!bundle.isMember) clearDetail(true)
    else if (bundle.group && !bundle.error) {
      showDetail(bundle.group, bundle, me)
      if (isMutedCurrent()) currentGroupMutedUserIds.value = bundle.mutedUserIds
    }
    if (notify && !bundle.isMember) notifyGroupAccessDenied(bundle.accessDeniedMessage)
    if (bundle.error) {
      console.error('Group not loaded:', bundle.error)
      if (notify) showGroupApiErrorMessage(bundle.error, 'chat.error.loadChatInfoFailed')
    }
    return bundle
  }

  function showDetail(group: Group, bundle: GroupDetailBundle, me: string | undefined): void {
    const mine = trimmed(bundle.users.find((member) => member.id === me)?.groupNickName)
    const overrides = myGroupNickNameOverride
    if (overrides.has(group.id) && overrides.get(group.id) === mine) overrides.delete(group.id)
    const isOverridden = overrides.has(group.id)
    const nickName = isOverridden ? overrides.get(group.id) : (mine ?? trimmed(group.myGroupNickName))

    currentGroup.value = { ...group, myGroupNickName: nickName }
    currentGroupUsers.value = isOverridden
      ? bundle.users.map((member) => (member.id === me ? { ...member, groupNickName: nickName } : member))
      : bundle.users
    isMaster.value = bundle.isMaster
    currentGroupAccessDenied.value = false
    const { storeUser } = useUserStore()
    for (const { id, name, avatar, groupNickName } of currentGroupUsers.value) {
      storeUser(id, { name, avatar, groupNickName })
    }
  }

  async function loadMutedUsersOnly(groupId: string, { notify = true } = {}): Promise<void> {
    const isCurrent = mutedGuard.start()
    const { mutedUserIds, accessDenied, accessDeniedMessage, error } = await loadGroupMutedUserIds(groupId)
    if (error) console.error('Muted members not loaded:', error)
    if (groupId !== openId || !isCurrent()) return
    if (accessDenied) {
      clearDetail(true)
      if (notify) notifyGroupAccessDenied(accessDeniedMessage)
    } else currentGroupMutedUserIds.value = mutedUserIds
  }

  // Adding fifty members pushes fifty frames: `coalesce` merges their reloads.
  let isDetailStale = false
  const reload = coalesce(async () => {
    const withDetail = isDetailStale
    isDetailStale = false
    await loadData()
    if (withDetail && openId) await loadGroupData(openId, { notify: false })
  })
  const reloadMuted = coalesce(() => loadMutedUsersOnly(openId, { notify: false }))

  /** Applies a "group-user-update" frame. */
  async function applyGroupUserWsUpdate({ groupId, type }: Partial<GroupUserUpdatePayload>): Promise<void> {
    const isOpen = !!groupId && groupId === openId
    if (type === 'mute' && groupId) return isOpen ? reloadMuted() : undefined
    isDetailStale ||= isOpen
    return reload()
  }

  // Rename the chats of renamed groups, whichever of the two lists loads last.
  const chatStore = useChatStore()
  function nameChats(): void {
    for (const { id, name } of groupList.value) {
      const chat = chatStore.getChat(id)
      if (chat) void chatStore.updateChat(id, name, chat.avatar, false, false)
    }
  }
  // Two watchers: one for both sources would run with every message.
  watch(groupList, nameChats)
  watch(() => lineageOf(chatStore.chats), nameChats)

  const patchMember = (userId: string | undefined, fields: Partial<User>): void => {
    if (!userId || !currentMembers.value.has(userId)) return
    currentGroupUsers.value = currentGroupUsers.value.map((member) =>
      member.id === userId ? { ...member, ...fields } : member,
    )
  }

  return {
    groupList,
    hasFailed,
    waitCheckMap,
    waitCheckCount: computed(() => [...waitCheckMap.value.values()].reduce((sum, count) => sum + count, 0)),
    sentInviteList,
    currentGroup,
    currentGroupUsers,
    currentGroupMutedUserIds,
    currentGroupAccessDenied,
    isMaster,
    myGroupNickNameOverride,
    loadData,
    loadWaitCheckList,
    loadWaitCheckListWithRetry: (options?: RetryOptions): Promise<void> =>
      reloadUntilChanged(loadWaitCheckList, () => buildWaitCheckMapKey(waitCheckMap.value), options),
    loadSentList,
    loadGroupData,
    /** Reloads the details after a change, unless the user has opened another group. */
    async refreshGroupData(groupId: string): Promise<void> {
      if (groupId === openId) await loadGroupData(groupId)
    },
    loadMutedUsersOnly,
    applyGroupUserWsUpdate,
    /** Returns undefined for groups other than the open one. */
    getMember: (groupId: string | undefined, userId: string): User | undefined =>
      groupId && currentGroup.value.id === groupId ? currentMembers.value.get(userId) : undefined,
    /** Removes a group that the user has left. A response that is still pending can't bring it back. */
    forgetGroup(groupId: string): Promise<void> {
      listGuard.cancel()
      groupList.value = groupList.value.filter(({ id }) => id !== groupId)
      if (groupId === openId) {
        detailGuard.cancel()
        clearDetail(true)
      }
      return loadData()
    },
    updateGroupAvatar(groupId: string, avatar: string): void {
      if (!groupId || !avatar) return
      groupList.value = groupList.value.map((group) => (group.id === groupId ? { ...group, avatar } : group))
      if (currentGroup.value.id === groupId) currentGroup.value = { ...currentGroup.value, avatar }
    },
    patchMemberRemark: (userId: string, remark?: string | null): void =>
      patchMember(userId, { remark: trimmed(remark) }),
    patchMyGroupNickName(groupId: string, nickName?: string | null): void {
      if (!groupId) return
      const groupNickName = trimmed(nickName)
      myGroupNickNameOverride.set(groupId, groupNickName)
      if (currentGroup.value.id !== groupId) return
      currentGroup.value = { ...currentGroup.value, myGroupNickName: groupNickName }
      patchMember(useUserStore().user?.id, { groupNickName })
    },
    resetState(): void {
      for (const guard of [listGuard, waitCheckGuard, sentGuard, detailGuard, mutedGuard]) guard.cancel()
      openId = ''
      groupList.value = []
      hasFailed.value = false
      waitCheckMap.value = new Map()
      sentInviteList.value = []
      clearDetail(false)
      myGroupNickNameOverride.clear()
    },
  }
})
