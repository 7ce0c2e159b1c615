import { computed } from 'vue'
import { useUserStore } from '@/store/userStore'
import { type LiveParticipant, useMeetingStore } from '../store/meetingStore'
import type { MeetingMemberRow } from '../types'
import type { MeetingRoles } from './useMeetingRoles'

type MeetingRosterEntry = Pick<MeetingMemberRow, 'userId' | 'name' | 'avatar'>

/** The participants whose tiles are shown, and the member list with all who are invited or present. */
export function useMeetingParticipants({ localRecordIdentity, isLiveMode, mainScreenUserId }: MeetingRoles) {
  const store = useMeetingStore()
  const userStore = useUserStore()

  const filteredParticipants = computed<readonly LiveParticipant[]>(() => {
    const all = [...store.participants.values()]
    return mainScreenUserId.value ? all.filter(({ userId }) => userId === mainScreenUserId.value) : all
  })

  /** Invited users first, then the signed-in user, then participants who were not invited. */
  const allParticipants = computed<readonly MeetingRosterEntry[]>(() => {
    if (!store.meetingInfo) return []
    const named = new Map<string, MeetingRosterEntry>()
    const add = (userId: string, name = '', avatar = ''): void => {
      const known = named.get(userId)
      named.set(userId, { userId, name: known?.name || name, avatar: known?.avatar || avatar })
    }
    for (const { id, name, avatar } of store.meetingInfo.userList ?? []) add(id, name, avatar)
    add(localRecordIdentity.value, userStore.user?.name, userStore.user?.avatar)
    for (const { userId, name, avatar } of store.participants.values()) add(userId, name, avatar)
    return [...named.values()]
  })

  function mediaOf(userId: string): Pick<MeetingMemberRow, 'hasAudio' | 'hasScreenAudio' | 'hasVideo'> {
    if (userId === localRecordIdentity.value)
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
    showLocalParticipant: computed(() => !isLiveMode.value || mainScreenUserId.value === localRecordIdentity.value),
    sidebarParticipants: computed<MeetingMemberRow[]>(() =>
      allParticipants.value.map(({ userId, name, avatar }) => ({
        userId,
        name: name || userId,
        avatar,
        isLocal: userId === localRecordIdentity.value,
        isHost: userId === store.meetingInfo?.masterId,
        ...mediaOf(userId),
      })),
    ),
  }
}
