import { computed } from 'vue'
import { useUserStore } from '@/store/userStore'
import { useMeetingStore } from '../store/meetingStore'

/** The host of the open meeting, and the presenter if it is a live one. */
export function useMeetingRoles() {
  const store = useMeetingStore()
  const userStore = useUserStore()
  /** The user's own id, in the media room and in recordings. */
  const localRecordIdentity = computed(() => store.localIdentity ?? userStore.user?.id ?? '')
  const isLiveMode = computed(() => store.meetingInfo?.mode === 'live')
  const mainScreenUserId = computed(() => {
    const { mainScreenUserId: chosen, masterId } = store.meetingInfo ?? {}
    return isLiveMode.value ? chosen || masterId || undefined : undefined
  })
  return {
    localRecordIdentity,
    isHost: computed(() => !!localRecordIdentity.value && store.meetingInfo?.masterId === localRecordIdentity.value),
    isLiveMode,
    mainScreenUserId,
    /** Watches a live meeting, and may not switch on camera, microphone or screen sharing. */
    isLiveMediaBlocked: computed(
      () => !!mainScreenUserId.value && mainScreenUserId.value !== localRecordIdentity.value,
    ),
  }
}

export type MeetingRoles = ReturnType<typeof useMeetingRoles>
