import { computed } from 'vue'
import { useUserStore } from '@/store/userStore'
import { useMeetingStore } from '../store/meetingStore'

/** Who leads the open meeting, and whom a live one shows. */
export function useMeetingRoles() {
  const store = useMeetingStore()
  const userStore = useUserStore()
  const ownId = computed(() => store.localIdentity ?? userStore.user?.id ?? '')
  const isLiveMode = computed(() => store.meetingInfo?.mode === 'live')
  const mainScreenUserId = computed(() => {
    const { mainScreenUserId: chosen, masterId } = store.meetingInfo ?? {}
    return isLiveMode.value ? chosen || masterId || undefined : undefined
  })
  return {
    ownId,
    isHost: computed(() => !!ownId.value && store.meetingInfo?.masterId === ownId.value),
    isLiveMode,
    mainScreenUserId,
    /** Sees and hears a live meeting, and may switch nothing on. */
    isLiveViewer: computed(() => !!mainScreenUserId.value && mainScreenUserId.value !== ownId.value),
  }
}

export type MeetingRoles = ReturnType<typeof useMeetingRoles>
