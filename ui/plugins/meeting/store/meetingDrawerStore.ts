import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import type { MeetingType } from '../types'

export interface MeetingDrawerSession {
  meetingId: string
  type: MeetingType
  /** The group whose chat the meeting was joined from, else empty. */
  bisId: string
}

/** The meeting in the drawer, and whether the drawer is expanded. */
export const useMeetingDrawerStore = defineStore('meeting_drawer_store', () => {
  const session = shallowRef<MeetingDrawerSession>()
  const drawerVisible = computed(() => session.value !== undefined)
  const drawerExpanded = ref(false)

  return {
    session,
    drawerVisible,
    drawerExpanded,

    open(wanted: MeetingDrawerSession): void {
      session.value = wanted
      drawerExpanded.value = true
    },
    collapse(): void {
      drawerExpanded.value = false
    },
    expand(): void {
      drawerExpanded.value = drawerVisible.value
    },
    close(): void {
      drawerExpanded.value = false
      session.value = undefined
    },
  }
})
