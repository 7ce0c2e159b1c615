import { nextTick } from 'vue'
import { useChatStore } from '@/store/chatStore'
import { useMessageStore } from '@/store/messageStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Message } from '@/types'

/** The next text from the composer answers this message. */
export async function showQuote(message: Message): Promise<void> {
  useChatStore().setQuoteMessage(message)
  useMessageStore().leaveMultiple()
  // While messages are being selected, the composer is out of sight.
  await nextTick()
  useTextAreaStore().messageTextArea?.focus()
}
