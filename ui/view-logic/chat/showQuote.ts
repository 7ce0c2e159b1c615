import { nextTick } from 'vue'
import { useChatStore } from '@/store/chatStore'
import { useMessageStore } from '@/store/messageStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Message } from '@/types'

/** Quotes a message in the composer. */
export async function showQuote(message: Message): Promise<void> {
  useChatStore().setQuoteMessage(message)
  useMessageStore().leaveMultiple()
  // The composer is hidden while messages are being selected.
  await nextTick()
  useTextAreaStore().messageTextArea?.focus()
}
