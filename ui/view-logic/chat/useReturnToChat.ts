import { useEventListener } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { watch } from 'vue'
import { useChatStore } from '@/store/chatStore'
import { useMessageStore } from '@/store/messageStore'
import { useTextAreaStore } from '@/store/textAreaStore'

/** For what covers the open chat: closes it as soon as something goes on there, a text, an answer or a selection. */
export function useReturnToChat(close: () => void): void {
  const chatStore = useChatStore()
  const selection = useMessageStore()
  const { messageTextArea } = storeToRefs(useTextAreaStore())
  useEventListener(messageTextArea, 'input', close)
  watch([() => chatStore.quoteMessage, () => selection.isMultiple], (goesOn) => {
    if (goesOn.some(Boolean)) close()
  })
}
