import { storeToRefs } from 'pinia'
import { computed, ref } from 'vue'
import { DictUtils } from '@/enum'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'
import { onReconnect } from '@/store/wsStore'
import type { Group, User } from '@/types'

/** The owner first, all others in the server's order. */
const ownerFirst = (members: readonly User[], ownerId: string | undefined): readonly User[] => {
  const owner = members.find(({ id }) => id === ownerId)
  return owner ? [owner, ...members.filter((member) => member !== owner)] : members
}

/** The group of an open page or panel. The group store holds the details of one group only. */
export function useGroupDetail(groupId: string) {
  const groupStore = useGroupStore()
  const userStore = useUserStore()
  const { currentGroup, currentGroupUsers, currentGroupMutedUserIds, currentGroupAccessDenied } =
    storeToRefs(groupStore)
  /** Shown until the details are loaded. */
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
    /** Empty until they are loaded. */
    sortedGroupUsers: computed(() => ownerFirst(currentGroupUsers.value, currentGroup.value.master)),
    isMaster,
    isDenied: currentGroupAccessDenied,
    hasFailed: computed(() => !group.value && !isLoading.value),
    load,
    isMuted: (userId: string): boolean => mutedIds.value.has(userId),
    /** The number of join requests to review. */
    waitingCount: computed(() => groupStore.waitCheckMap.get(groupId) ?? 0),
    /** True if the user may add members. */
    mayInvite: computed(() => isMaster.value || group.value?.openInvite === DictUtils.YES),
  }
}
