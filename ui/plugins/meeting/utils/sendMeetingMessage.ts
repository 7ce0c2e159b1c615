import { ChatType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import { sendOptimisticMessage } from '@/store/services/optimisticSend'
import type { Message, User } from '@/types'
import { type Meeting, SendCodeMeeting } from '../types'

/** Others see who is invited, and nothing of what the sender has noted about them. */
const shownToOthers = ({ id, name, avatar }: User): User => ({ id, name, avatar })

/** Sends a meeting's invitation card to a chat, where the user sees it fail and can send it again. */
export function sendMeetingMessage(chatId: string, chatType: ChatType, meeting: Meeting): Message {
  const card: Message = {
    ...MessageBuilder.base(chatId, chatType),
    messageType: SendCodeMeeting.MEETING,
    content: hookTranslate('plugins.meeting.messageTag'),
    extend: { ...meeting, userList: meeting.userList?.map(shownToOthers) },
  }
  sendOptimisticMessage(SendCode.MESSAGE, card)
  return card
}

export const sendToEach = (users: readonly Pick<User, 'id'>[], meeting: Meeting): Message[] =>
  users.map(({ id }) => sendMeetingMessage(id, ChatType.FRIEND, meeting))
