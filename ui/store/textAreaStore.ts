import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'

/** The message box of the open chat, so that other views can write into it. */
export const useTextAreaStore = defineStore('messageTextArea', () => {
  const messageTextArea = shallowRef<HTMLElement | null>(null)
  /** The draft that the box shows: its content is kept there and nowhere else. */
  const draftKey = ref<string>()

  return {
    messageTextArea,
    draftKey,
    setMessageTextArea(element: unknown): void {
      messageTextArea.value = element instanceof HTMLElement ? element : null
    },
    getMessageTextArea: (): HTMLElement | null => messageTextArea.value,
  }
})
