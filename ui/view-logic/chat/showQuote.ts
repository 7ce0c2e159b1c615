import { useChatStore } from '@/store/chatStore'
import { useMessageStore } from '@/store/messageStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Message } from '@/types'

/** The next text from the composer answers this message. */
export function showQuote(message: Message): void {
  useChatStore().setQuoteMessage(message)
  useMessageStore().leaveMultiple()
  useTextAreaStore().messageTextArea?.focus()
}
