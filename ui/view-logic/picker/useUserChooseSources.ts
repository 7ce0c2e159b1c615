import { storeToRefs } from 'pinia'
import { computed, ref, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { FriendApi } from '@/api/FriendApi'
import { GroupApi } from '@/api/GroupApi'
import { isGroupAccessDeniedError } from '@/api/TiqApiError'
import { messageError, messageWarning } from '@/constants/toasts'
import { UserChooseType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { resolveGroupAccessDeniedMessage } from '@/store/services/groupAccess'
import type { User } from '@/types'
import { fetchUsersByIds } from './fetchUsersByIds'
import { createSelectItemFromChat, createSelectItemFromUser } from './selectItems'
import { useCandidateList } from './useCandidateList'
import { useDeptSource } from './useDeptSource'
import { resolveDefaultTab, resolveUserPickerTabs, type UserChooseProps } from './userPickerOptions'
import type { useUserChooseSelection } from './useUserChooseSelection'

const { CHAT, FRIEND, GROUP, DEPT } = UserChooseType

type Selection = Pick<ReturnType<typeof useUserChooseSelection>, 'selectedUserIds' | 'addSelectedUser' | 'cacheUsers'>

/** The tabs of a user picker and the candidates of each. */
export function useUserChooseSources(
  props: UserChooseProps,
  { selectedUserIds, addSelectedUser, cacheUsers }: Selection,
) {
  const { t } = useI18n()
  const { chats } = storeToRefs(useChatStore())

  const enabledTabs = computed(() => {
    const tabs = resolveUserPickerTabs(props)
    return { ...tabs, chat: tabs.chat && chats.value.length > 0 }
  })
  const activeType = ref(resolveDefaultTab(enabledTabs.value, props.defaultTab ?? props.type))
  function ensureActiveTabValid(): void {
    const tabs = enabledTabs.value
    if (!tabs[activeType.value]) activeType.value = resolveDefaultTab(tabs, props.defaultTab)
  }
  watch(enabledTabs, ensureActiveTabValid)

  const list = useCandidateList({
    isCandidate: (user) => props.filterCandidate?.(user) ?? true,
    cacheUsers,
  })
  const { loadDepartments, ...departments } = useDeptSource(list, () => activeType.value === DEPT)

  async function fetchFriends(): Promise<User[]> {
    const friends = (await FriendApi.friends()) ?? []
    const ids = new Set(friends.map(({ id }) => id))
    return [...friends, ...(props.extraCandidates ?? []).filter(({ id }) => !ids.has(id) && ids.add(id))]
  }

  async function preselect(id: string): Promise<void> {
    for (const user of await fetchUsersByIds([id])) addSelectedUser(createSelectItemFromUser(user, 'friend'))
  }

  async function fetchUsers(): Promise<void> {
    const { bisId, type } = props
    const { friend, group } = enabledTabs.value
    switch (activeType.value) {
      case CHAT:
        return
      case FRIEND:
        if (!friend) return list.show([])
        if (bisId && !group && !selectedUserIds.value.includes(bisId)) void preselect(bisId)
        return list.load({
          source: 'friend',
          request: fetchFriends(),
          onFailed: () => messageError(t('userSelect.messages.loadUsersFailed')),
        })
      case GROUP:
        // In a friend chat, `bisId` is the friend.
        if (!bisId || type === FRIEND) return list.show([])
        return list.load({
          source: 'group',
          request: GroupApi.users(bisId),
          onFailed(error) {
            if (isGroupAccessDeniedError(error)) messageWarning(resolveGroupAccessDeniedMessage(error))
            else messageError(t('group.deleteUser.messages.loadFailed'))
          },
        })
      case DEPT:
        return loadDepartments(friend || group ? '' : bisId)
    }
  }
  watch([activeType, () => props.bisId], fetchUsers, { immediate: true })

  // Chats need no request, and the list follows their changes.
  const chatListItems = computed(() => chats.value.map(createSelectItemFromChat))
  watch(
    () => activeType.value === CHAT && chatListItems.value,
    (items) => items && list.show(items),
    { immediate: true },
  )

  return {
    ...departments,
    filteredUserList: list.userList,
    isLoading: list.isLoading,
    hasFailed: list.hasFailed,
    enabledTabs,
    activeType,
    fetchUsers,
  }
}
