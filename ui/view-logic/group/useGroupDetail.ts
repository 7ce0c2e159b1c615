import { storeToRefs } from 'pinia'
import { computed, ref } from 'vue'
import { DictUtils } from '@/enum'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'
import { onReconnect } from '@/store/wsStore'
import type { Group, User } from '@/types'

/** Whoever runs the group comes first, all others as the server lists them. */
const ownerFirst = (members: readonly User[], ownerId: string | undefined): readonly User[] => {
  const owner = members.find(({ id }) => id === ownerId)
  return owner ? [owner, ...members.filter((member) => member !== owner)] : members
}

/** The group that a page or panel is open on, as long as the group store has no other one open. */
export function useGroupDetail(groupId: string) {
  const groupStore = useGroupStore()
  const userStore = useUserStore()
  const { currentGroup, currentGroupUsers, currentGroupMutedUserIds, currentGroupAccessDenied } =
    storeToRefs(groupStore)
  /** The list has most of it already. */
  const listed = groupStore.groupList.find(({ id }) => id === groupId)
  const isLoading = ref(false)

  async function load(): Promise<void> {
    isLoading.value = true
    await groupStore.loadGroupData(groupId)
    isLoading.value = false
  }
  void load()
  onReconnect(() => void groupStore.loadGroupData(groupId, { notify: false }))

  const group = computed<Group | undefined>(() => {
    const { id, name = '' } = currentGroup.value
    if (id === groupId) return { ...currentGroup.value, id, name }
    return isLoading.value ? listed : undefined
  })
  const isMaster = computed(() => !!group.value && group.value.master === userStore.user?.id)
  const mutedIds = computed(() => new Set(currentGroupMutedUserIds.value))

  return {
    group,
    /** Nobody only until they are known: the user is one of them. */
    sortedGroupUsers: computed(() => ownerFirst(currentGroupUsers.value, currentGroup.value.master)),
    isMaster,
    isDenied: currentGroupAccessDenied,
    hasFailed: computed(() => !group.value && !isLoading.value),
    load,
    isMuted: (userId: string): boolean => mutedIds.value.has(userId),
    /** Who waits for the owner's word. */
    waitingCount: computed(() => groupStore.waitCheckMap.get(groupId) ?? 0),
    /** Whether the user may bring in others. */
    mayInvite: computed(() => isMaster.value || group.value?.openInvite === DictUtils.YES),
  }
}
