import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import type { Message } from '@/types'
import { currentMessages } from './services/currentMessage'

const OFF = '0'

/** The messages that the user has ticked in the open chat. */
export const useMessageStore = defineStore('message_store', () => {
  /** The width that the rows leave to their boxes. */
  const checkWidth = ref(OFF)
  const ticked = shallowRef<readonly Message[]>([])

  return {
    checkWidth,
    isMultiple: computed(() => checkWidth.value !== OFF),
    /** In the order they were ticked, each as it stands now: what was taken back is gone. */
    checkList: computed(() => currentMessages(ticked.value)),
    setCheckList(messages: readonly Message[]): void {
      ticked.value = messages
    },
    startMultiple(): void {
      ticked.value = []
      checkWidth.value = '3rem'
    },
    leaveMultiple(): void {
      ticked.value = []
      checkWidth.value = OFF
    },
  }
})
