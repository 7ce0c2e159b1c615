import { ChatType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import { sendOptimisticMessage } from '@/store/services/optimisticSend'
import type { Message, User } from '@/types'
import { type Meeting, SendCodeMeeting } from '../types'

/** Removes the sender's private remarks and other profile fields from an invited user. */
const shownToOthers = ({ id, name, avatar }: User): User => ({ id, name, avatar })

/** Sends the invitation card of a meeting to a chat. The chat shows if sending fails, with a button to retry. */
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
