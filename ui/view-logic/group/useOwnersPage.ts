import { computed, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'

/** A page for whoever runs a group gives way to the group's own one when somebody else does, or the user is out. */
export function useOwnersPage(groupId: string): void {
  const router = useRouter()
  const groupStore = useGroupStore()
  const userStore = useUserStore()
  const isOwner = computed(() => {
    const group = groupStore.groupList.find(({ id }) => id === groupId)
    return !!group && group.master === userStore.user?.id
  })
  watch(isOwner, (isStill) => {
    // Whoever signs out is led elsewhere.
    if (!isStill && userStore.user) void router.replace({ name: 'group', params: { id: groupId } })
  })
}
