import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import type { Message } from '@/types'
import { currentMessages } from './services/currentMessage'

const OFF = '0'

/** The messages selected in the open chat. */
export const useMessageStore = defineStore('message_store', () => {
  /** The width of the column with the checkboxes. */
  const checkWidth = ref(OFF)
  const ticked = shallowRef<readonly Message[]>([])

  return {
    checkWidth,
    isMultiple: computed(() => checkWidth.value !== OFF),
    /** The latest version of each message, in the order of selection; without recalled ones. */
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
