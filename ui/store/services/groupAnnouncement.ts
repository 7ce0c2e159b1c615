import { whileSignedIn } from '@/api/session'
import { messageSuccess } from '@/constants/toasts'
import { ChatType, MessageType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { saveGroupChanges } from './groupSettings'
import { MessageBuilder } from './MessageBuilder'
import { sendOptimisticMessage } from './optimisticSend'

/** Saves the announcement and sends it to the group as a message. */
export async function saveAnnouncement(groupId: string, announcement: string): Promise<void> {
  await whileSignedIn(saveGroupChanges(groupId, { announcement }))
  sendOptimisticMessage(SendCode.MESSAGE, {
    ...MessageBuilder.base(groupId, ChatType.GROUP),
    messageType: MessageType.TEXT,
    content: hookTranslate('group.announcement.broadcast', { announcement }),
    extend: { atAll: true },
  })
  messageSuccess(hookTranslate('group.announcement.messages.saveSuccess'))
}
