import { MessageType } from '@/enum'
import { type publicName, resolveSenderDisplayName } from '@/store/services/displayName'
import { MessageService } from '@/store/services/MessageService'
import type { Message } from '@/types'
import { getFileName } from '@/utils/fileTypes'
import { toOneLine } from '@/utils/messageText'

/** The sender's name; empty for notices. */
export const senderNameOf = ({ messageType, fromId, chatType, chatId }: Message, nameOf?: typeof publicName): string =>
  messageType === MessageType.EVENT ? '' : resolveSenderDisplayName(fromId, chatType, chatId, nameOf)

/** A message as one line of text, for previews and screen readers. */
export function summarizeMessage(message: Message): string {
  const text = MessageService.inCurrentLanguage(MessageService.getLastMessageDisplay(message))
  const name = message.messageType === MessageType.FILE ? getFileName(message.extend?.fileName) : ''
  return `${toOneLine(text)} ${name}`.trim()
}
