import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { createDrawerState } from '@/view-logic/media/Conversation'
import type { MeetingType } from '../types'
import { useMeetingStore } from './meetingStore'

export interface MeetingDrawerSession {
  meetingId: string
  type: MeetingType
  /** The group whose chat the meeting was joined from, else empty. */
  bisId: string
}

/** The meeting in the drawer, and whether the drawer is expanded. */
export const useMeetingDrawerStore = defineStore('meeting_drawer_store', () => {
  const meeting = useMeetingStore()
  const session = shallowRef<MeetingDrawerSession>()
  const drawerVisible = computed(() => session.value !== undefined)
  const drawerExpanded = createDrawerState(() => meeting.conversation, false)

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
