import { useChatStore } from '@/store/chatStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Chat } from '@/types'
import { isWriting } from '@/view-logic/platform/lastAct'

/** Opens a chat and focuses its message box. */
export async function openToWrite(chat: Chat): Promise<void> {
  await useChatStore().openChat(chat)
  if (!isWriting()) useTextAreaStore().getMessageTextArea()?.focus()
}
