import { useChatStore } from '@/store/chatStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Chat } from '@/types'

/** Opens a chat and focuses its message box. */
export async function openToWrite(chat: Chat): Promise<void> {
  await useChatStore().openChat(chat)
  useTextAreaStore().getMessageTextArea()?.focus()
}
