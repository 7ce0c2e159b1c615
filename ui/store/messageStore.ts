import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { Message } from '@/types'

/** Selecting several messages of the open chat. */
export const useMessageStore = defineStore('message_store', () => {
  /** The room that the rows keep for their tick boxes; "0" while nothing is being selected. */
  const checkWidth = ref('0')
  /** In the order in which they were ticked. */
  const checkList = shallowRef<Message[]>([])

  return {
    checkWidth,
    checkList,
    setCheckWidth(width: string): void {
      checkWidth.value = width
    },
    setCheckList(messages: Message[]): void {
      checkList.value = messages
    },
  }
})
