import { useEventListener } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { watch } from 'vue'
import { useChatStore } from '@/store/chatStore'
import { useMessageStore } from '@/store/messageStore'
import { useTextAreaStore } from '@/store/textAreaStore'

/** Closes a drawer over the chat when the user types, quotes a message or starts to select messages. */
export function useReturnToChat(close: () => void): void {
  const chatStore = useChatStore()
  const selection = useMessageStore()
  const { messageTextArea } = storeToRefs(useTextAreaStore())
  useEventListener(messageTextArea, 'input', close)
  watch([() => chatStore.quoteMessage, () => selection.isMultiple], (goesOn) => {
    if (goesOn.some(Boolean)) close()
  })
}
