import { computed, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'

/** Redirects from an owner's page to the group's details when the user is no longer the owner. */
export function useOwnerOnlyPage(groupId: string): void {
  const router = useRouter()
  const groupStore = useGroupStore()
  const userStore = useUserStore()
  const isOwner = computed(() => {
    const group = groupStore.groupList.find(({ id }) => id === groupId)
    return !!group && group.master === userStore.user?.id
  })
  watch(isOwner, (isStill) => {
    // A sign-out opens the sign-in page itself.
    if (!isStill && userStore.user) void router.replace({ name: 'group', params: { id: groupId } })
  })
}
