import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import type { MeetingType } from '../types'

export interface MeetingDrawerSession {
  meetingId: string
  type: MeetingType
  /** The group in whose chat it was joined, else empty. */
  bisId: string
}

/** The one meeting that runs beside the work, and whether it is folded away. */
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
