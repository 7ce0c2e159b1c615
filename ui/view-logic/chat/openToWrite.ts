import { useChatStore } from '@/store/chatStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Chat } from '@/types'

/** Leads into a chat, ready to write. */
export async function openToWrite(chat: Chat): Promise<void> {
  await useChatStore().openChat(chat)
  useTextAreaStore().getMessageTextArea()?.focus()
}
