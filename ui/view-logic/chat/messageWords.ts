import { MessageType } from '@/enum'
import { resolveSenderDisplayName } from '@/store/services/displayName'
import { MessageService } from '@/store/services/MessageService'
import type { Message } from '@/types'
import { nameFaces } from '@/utils/FaceUtils'
import { getFileName } from '@/utils/fileTypes'
import { toOneLine } from '@/utils/messageText'

/** Notices speak for themselves. */
export const speakerOf = ({ messageType, fromId, chatType, chatId }: Message): string =>
  messageType === MessageType.EVENT ? '' : resolveSenderDisplayName(fromId, chatType, chatId)

/** What a message says where there is no room for more than words. */
export function wordsOf(message: Message): string {
  const text = MessageService.inCurrentLanguage(MessageService.getLastMessageDisplay(message))
  const name = message.messageType === MessageType.FILE ? getFileName(message.extend?.fileName) : ''
  return `${nameFaces(toOneLine(text))} ${name}`.trim()
}
