import { ChatType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import type { User } from '@/types'
import { type Meeting, SendCodeMeeting } from '../types'

/** Others see who is invited, and nothing of what the sender has noted about them. */
const shownToOthers = ({ id, name, avatar }: User): User => ({ id, name, avatar })

/** Sends a meeting's invitation card into a chat. */
export function sendMeetingMessage(chatId: string, chatType: ChatType, meeting: Meeting): void {
  MessageBuilder.send(SendCode.MESSAGE, {
    ...MessageBuilder.base(chatId, chatType),
    messageType: SendCodeMeeting.MEETING,
    content: hookTranslate('plugins.meeting.messageTag'),
    extend: { ...meeting, userList: meeting.userList?.map(shownToOthers) },
  })
}

export function sendToEach(users: readonly Pick<User, 'id'>[], meeting: Meeting): void {
  for (const { id } of users) sendMeetingMessage(id, ChatType.FRIEND, meeting)
}
