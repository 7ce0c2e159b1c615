import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'

/** The composer's text area, for views that insert text. */
export const useTextAreaStore = defineStore('messageTextArea', () => {
  const messageTextArea = shallowRef<HTMLElement | null>(null)
  /** The storage key of the draft in the text area. */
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
