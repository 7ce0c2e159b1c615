import { computed } from 'vue'
import { useUserStore } from '@/store/userStore'
import { type LiveParticipant, useMeetingStore } from '../store/meetingStore'
import type { MeetingMemberRow } from '../types'
import type { MeetingRoles } from './useMeetingRoles'

type MeetingRosterEntry = Pick<MeetingMemberRow, 'userId' | 'name' | 'avatar'>

/** Whose tiles are shown, and everybody who is invited or there. */
export function useMeetingParticipants({ ownId, isLiveMode, mainScreenUserId }: MeetingRoles) {
  const store = useMeetingStore()
  const userStore = useUserStore()

  const filteredParticipants = computed<readonly LiveParticipant[]>(() => {
    const all = [...store.participants.values()]
    return mainScreenUserId.value ? all.filter(({ userId }) => userId === mainScreenUserId.value) : all
  })

  /** The invited first, then the user, then whoever came without being on the list. */
  const allParticipants = computed<readonly MeetingRosterEntry[]>(() => {
    if (!store.meetingInfo) return []
    const named = new Map<string, MeetingRosterEntry>()
    const add = (userId: string, name = '', avatar = ''): void => {
      const known = named.get(userId)
      named.set(userId, { userId, name: known?.name || name, avatar: known?.avatar || avatar })
    }
    for (const { id, name, avatar } of store.meetingInfo.userList ?? []) add(id, name, avatar)
    add(ownId.value, userStore.user?.name, userStore.user?.avatar)
    for (const { userId, name, avatar } of store.participants.values()) add(userId, name, avatar)
    return [...named.values()]
  })

  function mediaOf(userId: string): Pick<MeetingMemberRow, 'hasAudio' | 'hasScreenAudio' | 'hasVideo'> {
    if (userId === ownId.value)
      return {
        hasAudio: store.isAudioEnabled,
        hasScreenAudio: store.isScreenShareEnabled && store.isScreenAudioEnabled,
        hasVideo: store.isVideoEnabled,
      }
    const { hasAudio = false, hasScreenAudio = false, hasVideo = false } = store.participants.get(userId) ?? {}
    return { hasAudio, hasScreenAudio, hasVideo }
  }

  return {
    filteredParticipants,
    showLocalParticipant: computed(() => !isLiveMode.value || mainScreenUserId.value === ownId.value),
    sidebarParticipants: computed<MeetingMemberRow[]>(() =>
      allParticipants.value.map(({ userId, name, avatar }) => ({
        userId,
        name: name || userId,
        avatar,
        isLocal: userId === ownId.value,
        isHost: userId === store.meetingInfo?.masterId,
        ...mediaOf(userId),
      })),
    ),
  }
}
