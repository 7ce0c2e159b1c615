import { signInSignal } from '@/api/session'
import { messageSuccess } from '@/constants/toasts'
import { ChatType, MessageType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { saveGroupChanges } from './groupSettings'
import { MessageBuilder } from './MessageBuilder'
import { sendOptimisticMessage } from './optimisticSend'

/** Saves what the group is told, and tells it: the announcement also goes to everybody as a message. */
export async function saveAnnouncement(groupId: string, announcement: string): Promise<void> {
  const signIn = signInSignal()
  await saveGroupChanges(groupId, { announcement })
  // Whoever has signed in meanwhile announces nothing.
  signIn.throwIfAborted()
  sendOptimisticMessage(SendCode.MESSAGE, {
    ...MessageBuilder.base(groupId, ChatType.GROUP),
    messageType: MessageType.TEXT,
    content: hookTranslate('group.announcement.broadcast', { announcement }),
    extend: { atAll: true },
  })
  messageSuccess(hookTranslate('group.announcement.messages.saveSuccess'))
}
